import type { ContentType } from '@qelvo/library';
import { classifyM3uEntry } from './classification';
import { type EntryDescription, extInfMark, parseExtInfLine } from './extInf';

export interface M3uEntry extends EntryDescription {
  readonly url: string;
  readonly routeType: ContentType;
}

const groupMark = '#EXTGRP:';
const scheme = /^[a-z][a-z\d+.-]*:\/\//i;
/**
 * Some M3U lists add request headers to a URL, such as "|User-Agent=…". The server would read them as a part
 * of the file's name.
 */
const addedHeaders = /\|[\w-]+=.*/s;

/** Reads an extended M3U text piece by piece, while it arrives. */
export const createM3uParser = () => {
  let unfinishedLine = '';
  let pending: EntryDescription | undefined;
  /**
   * A line without a scheme such as "http:". It counts as the entry's URL only when no line with a scheme
   * follows, because it may be a stray "</div>".
   */
  let doubtfulAddress: string | undefined;

  const completeEntry = (address: string | undefined): M3uEntry | undefined => {
    const description = pending;
    const url = address?.replace(addedHeaders, '').trimEnd();
    pending = undefined;
    doubtfulAddress = undefined;
    if (!description || !url) return undefined;
    const { title, groupTitle, logoUrl, xmltvId } = description;
    return { title, url, groupTitle, logoUrl, xmltvId, routeType: classifyM3uEntry(title, groupTitle, url) };
  };

  const readLine = (line: string): M3uEntry | undefined => {
    if (line.startsWith(extInfMark)) {
      const entry = completeEntry(doubtfulAddress);
      pending = parseExtInfLine(line);
      return entry;
    }
    if (line.startsWith(groupMark)) {
      const groupTitle = line.slice(groupMark.length).trim();
      if (pending && groupTitle && !doubtfulAddress) pending = { ...pending, groupTitle };
    } else if (pending && line !== '' && !line.startsWith('#')) {
      if (scheme.test(line)) return completeEntry(line);
      doubtfulAddress ??= line;
    }
    return undefined;
  };

  /** Reads the next piece, and returns the entries that it completes. */
  const read = (piece: string): M3uEntry[] => {
    const lines = piece.replaceAll('\r', '\n').split('\n');
    lines[0] = unfinishedLine + lines[0];
    unfinishedLine = lines.pop() ?? '';
    return lines.map((line) => readLine(line.trim())).filter((entry) => entry !== undefined);
  };

  return {
    read,
    /** Call this at the end of the text. Returns the entries that were not complete before. */
    end: (): M3uEntry[] => [...read('\n'), completeEntry(doubtfulAddress)].filter((entry) => !!entry),
  };
};
