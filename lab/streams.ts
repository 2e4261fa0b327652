import { setTimeout } from 'node:timers/promises';
import { type Answer, type LabRequest, notFound, typed } from './answer.ts';
import type { MetFaults } from './faults.ts';
import { framesPerRound, type Loop, loadLoop } from './media/loop.ts';
import { framesPerSecond, mediaFile } from './media/make.ts';
import { answerRange, fileSource, patternSource, type Source } from './media/ranges.ts';
import type { Account } from './panel.ts';

const segmentSeconds = 4;
const framesPerSegment = segmentSeconds * framesPerSecond;
const filmMinutes = 3;
const transportStream = 'video/mp2t';

const currentFrame = () => Math.floor((Date.now() * framesPerSecond) / 1000);

/**
 * Answers "/live/USER/PASSWORD/7.ts", "/movie/…", "/series/…" and
 * "/timeshift/USER/PASSWORD/MINUTES/START/7.ts", each also as ".m3u8". Also answers "/hls/7/SEGMENT.ts" and
 * "/bytes/SIZE".
 */
export async function answerStream(request: LabRequest, account: Account): Promise<Answer | undefined> {
  // The URL of a channel also works without "/live".
  const parts = request.parts[0] === account.username ? ['live', ...request.parts] : request.parts;
  const [kind = '', username = '', password = '', ...rest] = parts;
  if (kind === 'bytes') return answerRange(request, patternSource(Number(username) || 0));
  if (kind === 'hls') {
    const loop = await loadLoop(Number(username));
    return typed(
      transportStream,
      loop.read(Number.parseInt(password, 10) * framesPerSegment, framesPerSegment),
    );
  }
  if (!['live', 'movie', 'series', 'timeshift'].includes(kind)) return undefined;
  if (username !== account.username || password !== account.password)
    return typed('text/plain', 'Forbidden', 403);

  const [file = ''] = rest.slice(-1);
  const id = Number.parseInt(file, 10);
  if (!Number.isFinite(id)) return notFound();
  const isPlaylist = file.endsWith('.m3u8');
  if (isPlaylist && request.faults.has('no-hls')) return notFound();

  if (kind === 'live') {
    if (isPlaylist) return renameSegments(addAdverts(livePlaylist(id), request.faults), request.faults);
    const jump = (request.faults.number('clock', -2) ?? 0) * framesPerSecond;
    const body = playLive(await loadLoop(id), request.method === 'HEAD', jump);
    return { headers: { 'content-type': transportStream }, body, endless: true };
  }
  const minutes = kind === 'timeshift' ? Number(rest[0]) || 0 : filmMinutes;
  if (isPlaylist) return renameSegments(recordingPlaylist(id, minutes), request.faults);
  if (kind === 'timeshift') return answerRange(request, recordingSource(await loadLoop(id), minutes));
  if (request.faults.has('notice'))
    return answerRange(request, await fileSource(await mediaFile('notice.mp4'), 'video/mp4'));
  const lesserFilm = request.faults.has('late-index') ? 'late-index.mp4' : 'film.mp4';
  return answerRange(
    request,
    file.endsWith('.mkv')
      ? await fileSource(await mediaFile('film.mkv'), 'video/x-matroska')
      : await fileSource(await mediaFile(lesserFilm), 'video/mp4'),
  );
}

async function* playLive(loop: Loop, isHead: boolean, jump: number): AsyncGenerator<Buffer> {
  // Begins at a keyframe and a little in the past, so that players have something to show at once.
  const begin = currentFrame() - framesPerSecond;
  let frame = begin - (begin % framesPerSecond);
  while (!isHead) {
    const count = Math.min(currentFrame() - frame, 10 * framesPerSecond);
    yield loop.read(frame < begin + 3 * framesPerSecond ? frame : frame + jump, count);
    frame += count;
    await setTimeout(120);
  }
}

function livePlaylist(id: number): Answer {
  const next = Math.floor(currentFrame() / framesPerSegment);
  return playlist(id, next - 5, next, [`#EXT-X-MEDIA-SEQUENCE:${next - 5}`], []);
}

/** Replaces every second segment with the beginning of another channel. */
function addAdverts(list: Answer, faults: MetFaults): Answer {
  if (!faults.has('adverts')) return list;
  const advert = '#EXT-X-DISCONTINUITY\n$1/hls/1/0.ts\n#EXT-X-DISCONTINUITY';
  return { ...list, body: String(list.body).replace(/^(#EXTINF.*\n).*[02468]\.ts$/gm, advert) };
}

function recordingPlaylist(id: number, minutes: number): Answer {
  return playlist(id, 0, (minutes * 60) / segmentSeconds, ['#EXT-X-PLAYLIST-TYPE:VOD'], ['#EXT-X-ENDLIST']);
}

function renameSegments(list: Answer, faults: MetFaults): Answer {
  const ending = faults.text('segments', '');
  return ending === undefined ? list : { ...list, body: String(list.body).replace(/\.ts$/gm, ending) };
}

function playlist(id: number, first: number, end: number, head: string[], tail: string[]): Answer {
  const segments = Array.from(
    { length: end - first },
    (_, index) => `#EXTINF:${segmentSeconds}.0,\n/hls/${id}/${first + index}.ts`,
  );
  const lines = [
    '#EXTM3U',
    '#EXT-X-VERSION:3',
    `#EXT-X-TARGETDURATION:${segmentSeconds}`,
    ...head,
    ...segments,
    ...tail,
  ];
  return typed('application/vnd.apple.mpegurl', `${lines.join('\n')}\n`);
}

function recordingSource(loop: Loop, minutes: number): Source {
  const frames = minutes * 60 * framesPerSecond;
  const roundSize = loop.lengthOf(framesPerRound);
  return {
    size: loop.lengthOf(frames),
    type: transportStream,
    async *read(start, end) {
      for (let at = start; at < end; ) {
        const round = Math.floor(at / roundSize);
        const first = round * framesPerRound;
        const bytes = loop.read(first, Math.min(framesPerRound, frames - first));
        const chunk = bytes.subarray(at - round * roundSize, end - round * roundSize);
        yield chunk;
        at += chunk.length;
      }
    },
  };
}
