import type { ContentType } from '@qelvo/library';
import { classifyM3uEntry } from './classification';

export interface M3uEntry {
  readonly title: string;
  readonly url: string;
  readonly groupTitle: string;
  readonly logoUrl: string;
  /** The channel's name in a guide, or the address of its guide. */
  readonly xmltvId: string | null;
  readonly routeType: ContentType;
}

/** What stands before an entry's address. */
interface EntryDescription {
  readonly title: string;
  groupTitle: string;
  readonly logoUrl: string;
  readonly xmltvId: string | null;
}

/** Reads an extended M3U text piece by piece, while it arrives. */
export const createM3uParser = () => {
  let unfinishedLine = '';
  let pending: EntryDescription | undefined;

  const readLine = (line: string): M3uEntry | undefined => {
    if (line.startsWith('#EXTINF:')) {
      pending = parseExtInfLine(line);
    } else if (line.startsWith('#EXTGRP:')) {
      const groupTitle = line.slice('#EXTGRP:'.length).trim();
      if (pending && groupTitle) pending.groupTitle = groupTitle;
    } else if (pending && line !== '' && !line.startsWith('#')) {
      const { title, groupTitle, logoUrl, xmltvId } = pending;
      pending = undefined;
      const routeType = classifyM3uEntry(title, groupTitle, line);
      return { title, url: line, groupTitle, logoUrl, xmltvId, routeType };
    }
    return undefined;
  };

  return {
    /** The entries that this piece completes; the text's last line needs a line end. */
    read(piece: string): M3uEntry[] {
      const lines = piece.split('\n');
      lines[0] = unfinishedLine + lines[0];
      unfinishedLine = lines.pop() ?? '';
      return lines.map((line) => readLine(line.trim())).filter((entry) => entry !== undefined);
    },
  };
};

/** `#EXTINF:-1 tvg-id="one" group-title="News",Channel One` */
const parseExtInfLine = (line: string): EntryDescription => {
  const comma = findFirstUnquotedComma(line);
  const attributes = parseM3uAttributes(line.slice('#EXTINF:'.length, comma));
  const xmltvId = attributes.get('tvg-id');
  return {
    title: line.slice(comma + 1).trim() || (attributes.get('tvg-name') ?? '').trim(),
    groupTitle: (attributes.get('group-title') ?? '').trim(),
    logoUrl: (attributes.get('tvg-logo') ?? '').trim(),
    xmltvId: xmltvId ? xmltvId.trim() : null,
  };
};

/** Its position, or the line's length. */
const findFirstUnquotedComma = (line: string): number => {
  let isQuoted = false;
  for (let index = 0; index < line.length; index += 1) {
    const character = line[index];
    if (character === '"' && line[index - 1] !== '\\') isQuoted = !isQuoted;
    else if (character === ',' && !isQuoted) return index;
  }
  return line.length;
};

const parseM3uAttributes = (text: string): Map<string, string> => {
  const attributes = new Map<string, string>();
  for (const [, name = '', value = ''] of text.matchAll(/([\w-]+)="([^"]*)"/g)) {
    attributes.set(name.toLowerCase(), value);
  }
  return attributes;
};
