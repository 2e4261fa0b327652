const mark = '#EXTM3U';

/**
 * An M3U playlist has `mark` near its start. A text without it in its first 8,000,000 characters must be a
 * film or a live stream.
 */
const searchLimit = 8_000_000;

/** Looks for the mark of an M3U playlist in a text that arrives in pieces. */
export const createPlaylistSearch = () => {
  let end = '';
  let searched = 0;
  let isFound = false;
  return {
    isFound: () => isFound,
    /**
     * Searches the next piece. Returns false when `searchLimit` is reached without a mark, so that the caller
     * stops reading.
     */
    read(piece: string): boolean {
      if (isFound) return true;
      // The mark may lie across two pieces.
      const text = end + piece;
      isFound = text.includes(mark);
      end = text.slice(-mark.length);
      searched += piece.length;
      return isFound || searched < searchLimit;
    },
  };
};
