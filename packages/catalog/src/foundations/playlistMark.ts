const mark = '#EXTM3U';

/** Every playlist has its mark near the start: what goes on longer without one is a film or an endless stream. */
const searchLimit = 8_000_000;

/** Looks for the mark of an M3U playlist in a text that arrives in pieces. */
export const createPlaylistSearch = () => {
  let end = '';
  let searched = 0;
  let isFound = false;
  return {
    isFound: () => isFound,
    /** False when there is no point in reading on. */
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
