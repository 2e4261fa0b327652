import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';

export interface Group {
  readonly name: string;
  readonly kind: 'live' | 'movie';
  readonly size: number;
  /** The URL of a guide. All channels of the group show this same guide. */
  readonly guideUrl?: string;
}

/** Makes a picture as large and as grainy as the photographs that providers send. */
const makePoster = () =>
  execFileSync(
    'ffmpeg',
    '-v error -f lavfi -i testsrc2=s=1000x1500 -vf noise=alls=12 -frames:v 1 -q:v 5 -f mjpeg -'.split(' '),
  );

/** Serves an M3U list whose groups have exactly the given sizes. Each film's poster has its own URL. */
export async function startLargeProvider(groups: readonly Group[]) {
  const poster = makePoster();
  const server = createServer((request, response) => {
    // The app adds this header to the answers of real providers, but not to answers from 127.0.0.1.
    response.setHeader('access-control-allow-origin', '*');
    response.end(request.url?.endsWith('.jpg') ? poster : playlist);
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  const entries = groups.flatMap(({ name, kind, size, guideUrl = '' }, group) =>
    Array.from({ length: size }, (_, index) => {
      const logo = kind === 'movie' ? `${origin}/${group}-${index}.jpg` : '';
      const description = `#EXTINF:-1 tvg-id="${guideUrl}" tvg-logo="${logo}" group-title="${name}",${name} ${index + 1}`;
      return `${description}\n${origin}/${kind}/${group}-${index}.ts`;
    }),
  );
  const playlist = `#EXTM3U\n${entries.join('\n')}\n`;

  return {
    url: `${origin}/list.m3u`,
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}
