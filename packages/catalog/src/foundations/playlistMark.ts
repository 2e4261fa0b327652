const mark = '#EXTM3U';

/**
 * How many characters of a text are searched for `mark`. If it isn't there, the text is no M3U list, but
 * perhaps a film or a live stream.
 */
const searchLimit = 8_000_000;

/** Looks for the mark of an M3U list in a text that arrives in pieces. */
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
      // A piece can end in the middle of the mark.
      const text = end + piece;
      isFound = text.includes(mark);
      end = text.slice(-mark.length);
      searched += piece.length;
      return isFound || searched < searchLimit;
    },
  };
};
