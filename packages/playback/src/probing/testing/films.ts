import { execFileSync } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

/** The texts of the three cues that each subtitle track has, without markup. */
export const spokenLines = ['One lamp,\nthen two', 'Υπάρχει μία λάμπα', '燈總是多一盞 & हिन्दी'];

const srt = `1
00:00:08,000 --> 00:00:09,500
<i>One lamp,</i>
then two

2
00:00:12,000 --> 00:00:13,000
<font color="#ff0000">Υπάρχει</font> μία λάμπα

3
00:00:16,250 --> 00:00:18,000
燈總是多一盞 & हिन्दी
`;

const webVtt = `WEBVTT

first
00:08.000 --> 00:09.500 align:start
<i>One lamp,</i>
then two

00:12.000 --> 00:13.000
<v Runa>Υπάρχει μία λάμπα

00:16.250 --> 00:18.000
燈總是多一盞 &amp; हिन्दी
`;

/**
 * The videos of the test films, as ffmpeg options. The large one shows noise, which needs so many bytes that
 * the first cue comes after the first MiB of the file.
 */
const pictures = { small: 'color=s=32x18:r=1:d=20', large: 'color=s=112x64:r=10:d=20,noise=alls=100:allf=t' };

const ffmpeg = (options: string) => `ffmpeg -v error ${options}`;
const timedText = '-i source.mp4 -i a.srt -map 0 -map 1 -c copy -c:s mov_text -metadata:s:s language=ell';
const threeTracks =
  '--language 0:en a.srt --language 0:el --track-name 0:Ελληνικά a.ass --language 0:de a.vtt';

const recipes = {
  'ffmpeg.mkv': ffmpeg(
    '-i source.mp4 -i a.srt -i a.ass -i a.vtt -map 0 -map 1 -map 2 -map 3 -c copy -metadata:s:s:0 language=eng -metadata:s:s:1 title=Ελληνικά',
  ),
  'mkvmerge.mkv': `mkvmerge -q source.mp4 ${threeTracks} -o`,
  'compressed.mkv': 'mkvmerge -q source.mp4 --compression 0:zlib a.srt -o',
  'front.mp4': ffmpeg(`${timedText} -movflags +faststart`),
  'end.mp4': ffmpeg(timedText),
  'chapters.mp4': ffmpeg(`-i chapters.txt ${timedText.replace('-map 0 -map 1', '-map 1 -map 2')}`),
};

export type FilmName = keyof typeof recipes;

interface FfprobeReport {
  readonly streams: ReadonlyArray<{ index: number; tags?: { language?: string; title?: string } }>;
  readonly packets: ReadonlyArray<{
    stream_index: number;
    pts_time: string;
    duration_time: string;
    size: string;
  }>;
}

/** Creates test films with ffmpeg and mkvmerge, because most real films are made with them. */
export function createFilms(size: keyof typeof pictures) {
  const folder = mkdtempSync(path.join(tmpdir(), 'qelvo-films-'));
  const run = (command: string) => {
    const [program = '', ...args] = command.split(' ');
    return execFileSync(program, args, {
      cwd: folder,
      encoding: 'utf8',
      env: { ...process.env, LC_ALL: 'C.UTF-8' },
    });
  };
  writeFileSync(path.join(folder, 'a.srt'), srt);
  writeFileSync(path.join(folder, 'a.vtt'), webVtt);
  writeFileSync(
    path.join(folder, 'chapters.txt'),
    ';FFMETADATA1\n[CHAPTER]\nTIMEBASE=1/1\nSTART=0\nEND=9\ntitle=Dusk\n',
  );
  run(ffmpeg('-i a.srt a.ass'));
  run(ffmpeg(`-f lavfi -i ${pictures[size]} -c:v libx264 -preset ultrafast -qp 1 -g 10 source.mp4`));

  function ensureFilm(name: FilmName) {
    if (!existsSync(path.join(folder, name))) run(`${recipes[name]} ${name}`);
    return name;
  }

  return {
    read: (name: FilmName) => new Uint8Array(readFileSync(path.join(folder, ensureFilm(name)))),
    readSubtitleFile: (name: 'a.srt' | 'a.vtt' | 'a.ass') => readFileSync(path.join(folder, name), 'utf8'),

    /** The subtitle tracks and the times of their cues, as ffprobe sees them. */
    probe(name: FilmName) {
      const report: FfprobeReport = JSON.parse(
        run(`ffprobe -v error -select_streams s -show_streams -show_packets -of json ${ensureFilm(name)}`),
      );
      const toMs = (seconds: string) => Math.round(Number(seconds) * 1000);
      return report.streams.map(({ index, tags }) => ({
        index: index + 1,
        language: tags?.language ?? null,
        label: tags?.title ?? null,
        times: report.packets
          // In an MP4 file, the pause between two cues is a sample of two bytes. It is left out here.
          .filter((packet) => packet.stream_index === index && Number(packet.size) > 2)
          .map(({ pts_time, duration_time }) => ({
            startMs: toMs(pts_time),
            endMs: toMs(pts_time) + toMs(duration_time),
          })),
      }));
    },
  };
}

export type Films = ReturnType<typeof createFilms>;
