import { spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { access, mkdir, rename, rm } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';

// Raise this number when the ffmpeg options below change. Otherwise the files that were made with the old
// options stay in use.
const recipeVersion = 4;
const folder = join(
  process.env.XDG_CACHE_HOME || join(homedir(), '.cache'),
  'qelvo-lab',
  `media-${recipeVersion}`,
);

export const loopCount = 3;
export const framesPerSecond = 25;
/**
 * A picture frame takes 40 ms and a sound frame 21⅓ ms. 32 seconds hold a whole number of both, so that the
 * loop's end joins its beginning.
 */
export const loopSeconds = 32;
const filmSeconds = 180;

export type MediaName =
  `live-${number}.ts` | 'film.mkv' | 'film.mp4' | 'late-index.mp4' | 'notice.mp4' | 'fragments.mp4';

const colours = [
  '#0d0b09 #6b4a1e #16433f #a8552b',
  '#0a1c20 #17525a #2d4b45 #c9a45c',
  '#1c0f0a #8d3f1b #33261b #3f6b4f',
];
const subtitles = [
  ['eng', 'English', 'There is always one more lamp than the ledger says.'],
  ['deu', 'Deutsch', 'Es brennt immer eine Lampe mehr, als im Buch steht.'],
  ['ell', 'Ελληνικά', 'Υπάρχει πάντα μία λάμπα ακόμη.'],
  ['hin', 'हिन्दी', 'बही से हमेशा एक दीया ज़्यादा जलता है।'],
  ['zho', '繁體中文', '燈總是比帳本上多一盞。'],
] as const;
const soundtracks = [
  ['eng', 'English', 330],
  ['deu', 'Deutsch', 262],
  ['spa', 'Español', 392],
] as const;

const making = new Map<string, Promise<string>>();

/** Returns the path of a media file. ffmpeg makes the file if this machine doesn't have it yet. */
export function mediaFile(name: MediaName): Promise<string> {
  let file = making.get(name);
  if (!file) {
    file = findOrMake(name);
    making.set(name, file);
    file.catch(() => making.delete(name));
  }
  return file;
}

/** Makes the most used files in advance, so that the first request for them doesn't wait. */
export async function prepareMedia(): Promise<void> {
  for (let variant = 0; variant < loopCount; variant++) await mediaFile(`live-${variant}.ts`);
  await mediaFile('film.mp4');
}

async function findOrMake(name: MediaName): Promise<string> {
  const file = join(folder, name);
  if (await exists(file)) return file;
  await mkdir(folder, { recursive: true });
  // Another process may be making the same file. So each process writes a file of its own and renames it at
  // the end.
  const draft = join(folder, `${randomUUID()}-${name}`);
  try {
    await runFfmpeg([...(await recipeOf(name)), draft]);
    await rename(draft, file);
  } finally {
    await rm(draft, { force: true });
  }
  return file;
}

async function recipeOf(name: MediaName): Promise<string[]> {
  if (name === 'film.mkv') return filmRecipe();
  if (name === 'film.mp4') return lesserFilmRecipe(await mediaFile('film.mkv'));
  if (name === 'notice.mp4') return noticeRecipe(await mediaFile('live-0.ts'));
  if (name === 'late-index.mp4') return ['-i', await mediaFile('film.mp4'), '-c', 'copy', '-f', 'mp4'];
  if (name === 'fragments.mp4') return fragmentsRecipe(await mediaFile('live-0.ts'));
  return loopRecipe(Number.parseInt(name.slice('live-'.length), 10));
}

function loopRecipe(variant: number): string[] {
  return [
    ...pictureInputs(variant, loopSeconds),
    ...toneInput(294 + variant * 55, loopSeconds),
    ...['-filter_complex', `${pictureFilter}[v]`, '-map', '[v]', '-map', '2', ...encoders],
    // With these options the stream can be cut between any two frames: each sound frame has a packet of its
    // own, and the MPEG-TS tables are repeated before each picture.
    ...['-pes_payload_size', '0', '-mpegts_flags', '+pat_pmt_at_frames', '-muxdelay', '0', '-f', 'mpegts'],
  ];
}

function filmRecipe(): string[] {
  const firstText = 2 + soundtracks.length;
  return [
    ...pictureInputs(0, filmSeconds),
    ...soundtracks.flatMap(([, , pitch]) => toneInput(pitch, filmSeconds)),
    ...subtitles.flatMap(([, , line]) => ['-f', 'srt', '-i', asAddress(subtitleText(line))]),
    ...['-filter_complex', `${pictureFilter}[v]`, '-map', '[v]'],
    ...soundtracks.flatMap((_, index) => ['-map', String(2 + index)]),
    ...subtitles.flatMap((_, index) => ['-map', String(firstText + index)]),
    ...soundtracks.flatMap(([language, title], index) => trackNames(`a:${index}`, language, title)),
    ...subtitles.flatMap(([language, title], index) => trackNames(`s:${index}`, language, title)),
    ...[...encoders, '-c:s', 'srt', '-disposition:s', '0', '-f', 'matroska'],
  ];
}

function lesserFilmRecipe(film: string): string[] {
  const tracks = ['0:v', '0:a:0', '0:a:1', '0:s:0', '0:s:1'].flatMap((track) => ['-map', track]);
  return ['-i', film, ...tracks, '-c', 'copy', '-c:s', 'mov_text', '-movflags', '+faststart', '-f', 'mp4'];
}

function noticeRecipe(loop: string): string[] {
  return ['-i', loop, '-t', '5', '-c', 'copy', '-movflags', '+faststart', '-f', 'mp4'];
}

function fragmentsRecipe(loop: string): string[] {
  const flags = '+frag_keyframe+empty_moov+default_base_moof';
  return ['-i', loop, '-map', '0:v', '-c', 'copy', '-movflags', flags, '-f', 'mp4'];
}

function pictureInputs(variant: number, seconds: number): string[] {
  const palette = (colours[variant] ?? '').split(' ').map((colour, index) => `c${index}=${colour}`);
  return [
    ...[
      '-f',
      'lavfi',
      '-i',
      `gradients=s=160x90:x0=0:y0=0:x1=160:y1=90:seed=${variant + 1}:r=${framesPerSecond}:n=4:speed=0.01:d=${seconds}:${palette.join(':')}`,
    ],
    ...['-f', 'lavfi', '-i', `testsrc2=s=320x180:r=${framesPerSecond}:d=${seconds}`],
  ];
}

/**
 * Draws slowly changing colours, and on top of them the clock and the frame counter of ffmpeg's test picture.
 */
const pictureFilter =
  '[0]format=yuv420p,scale=640:360[ground];[1]crop=100:36:2:2,format=gray,scale=300:108:flags=neighbor,format=yuv420p[clock];[ground][clock]overlay=(W-w)/2:H/4,format=yuv420p';

function toneInput(pitch: number, seconds: number): string[] {
  return ['-f', 'lavfi', '-i', `sine=f=${pitch}:beep_factor=4:r=48000:d=${seconds},volume=0.4`];
}

const encoders = [
  ...['-c:v', 'libx264', '-preset', 'ultrafast', '-crf', '28', '-bf', '0', '-g', String(framesPerSecond)],
  ...['-sc_threshold', '0', '-c:a', 'aac', '-b:a', '64k'],
];

function trackNames(track: string, language: string, title: string): string[] {
  return [`-metadata:s:${track}`, `language=${language}`, `-metadata:s:${track}`, `title=${title}`];
}

function subtitleText(line: string): string {
  const time = (seconds: number) => `${new Date(seconds * 1000).toISOString().slice(11, 19)},000`;
  const count = Math.floor(filmSeconds / 5);
  return Array.from(
    { length: count },
    (_, index) =>
      `${index + 1}\n${time(index * 5)} --> ${time(index * 5 + 4)}\n${line} ${index + 1}/${count}\n`,
  ).join('\n');
}

function asAddress(text: string): string {
  return `data:text/plain;base64,${Buffer.from(text).toString('base64')}`;
}

function runFfmpeg(options: readonly string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn('ffmpeg', ['-y', '-v', 'error', ...options], { stdio: ['ignore', 'ignore', 'pipe'] });
    let errors = '';
    child.stderr.on('data', (data) => {
      errors += data;
    });
    child.on('error', () =>
      reject(
        new Error('The lab makes its test pictures with ffmpeg, which was not found: please install it.'),
      ),
    );
    child.on('close', (code) =>
      code === 0 ? resolve() : reject(new Error(`ffmpeg failed: ${errors.trim()}`)),
    );
  });
}

function exists(file: string): Promise<boolean> {
  return access(file).then(
    () => true,
    () => false,
  );
}
