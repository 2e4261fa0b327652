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

/** The entries of an extended M3U text, one by one, so that a long list can be read in slices. */
export function* parseM3uEntries(text: string): Generator<M3uEntry, void> {
  let pending: EntryDescription | undefined;
  let position = 0;
  while (position < text.length) {
    const lineEnd = text.indexOf('\n', position);
    const end = lineEnd < 0 ? text.length : lineEnd;
    const line = text.slice(position, end).trim();
    position = end + 1;

    if (line.startsWith('#EXTINF:')) {
      pending = parseExtInfLine(line);
    } else if (line.startsWith('#EXTGRP:')) {
      const groupTitle = line.slice('#EXTGRP:'.length).trim();
      if (pending && groupTitle) pending.groupTitle = groupTitle;
    } else if (pending && line !== '' && !line.startsWith('#')) {
      const { title, groupTitle, logoUrl, xmltvId } = pending;
      const routeType = classifyM3uEntry(title, groupTitle, line);
      yield { title, url: line, groupTitle, logoUrl, xmltvId, routeType };
      pending = undefined;
    }
  }
}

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
