import type { ManagedM3uErrorCode } from '@qelvo/bridge';
import { parseHttpUrl } from '@qelvo/common';

type SanitizedPlaylist =
  | { readonly ok: true; readonly text: string; readonly streamCount: number }
  | { readonly ok: false; readonly errorCode: ManagedM3uErrorCode };

const headerPattern = /^\s*#EXTM3U(?:\s|$)/i;
/** Matches a line that begins like a URL. Some M3U lists have a stray "</div>" before a URL, which is skipped. */
const addressPattern = /^[a-z][a-z\d+.-]*:/i;

/**
 * Keeps only the entries of an M3U list that have an #EXTINF line and an http(s) URL. Of each entry, these two lines
 * and its #EXTGRP line remain.
 */
export function sanitizeDesktopM3uPlaylist(value: string): SanitizedPlaylist {
  const lines = value
    .replace(/^\uFEFF/, '')
    .replace(/\r\n?/g, '\n')
    .split('\n');
  if (!lines.some((line) => headerPattern.test(line))) return { ok: false, errorCode: 'invalid-playlist' };

  const output = ['#EXTM3U'];
  let information = '';
  let group = '';
  let streamCount = 0;
  for (const rawLine of lines) {
    const line = rawLine.trim();
    if (!line) continue;
    // Programs that read M3U lists recognise these two tags only in upper case.
    const tag = line.slice(0, '#EXTINF:'.length).toUpperCase();
    if (tag === '#EXTINF:') {
      information = sanitizeDesktopM3uMetadataLine(tag + line.slice(tag.length));
      group = '';
    } else if (tag === '#EXTGRP:') {
      if (information) group = tag + line.slice(tag.length);
    } else if (addressPattern.test(line)) {
      const url = parseHttpUrl(line);
      if (information && url) {
        output.push(information, ...(group ? [group] : []), url.href);
        streamCount += 1;
      }
      information = '';
      group = '';
    }
  }
  if (streamCount === 0) return { ok: false, errorCode: 'no-supported-streams' };
  return { ok: true, text: `${output.join('\n')}\n`, streamCount };
}

/** Empties each `tvg-logo` that isn't a web URL, for example the name of a file beside the M3U file. */
const sanitizeDesktopM3uMetadataLine = (line: string) =>
  line.replace(/\btvg-logo="([^"]*)"/gi, (attribute, value: string) =>
    parseHttpUrl(value) ? attribute : 'tvg-logo=""',
  );
