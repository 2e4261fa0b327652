import { readFile } from 'node:fs/promises';
import { type Answer, type LabRequest, notFound, typed } from './answer.ts';
import { loopSeconds, mediaFile } from './media/make.ts';

const manifest = `<?xml version="1.0" encoding="utf-8"?>
<MPD xmlns="urn:mpeg:dash:schema:mpd:2011" profiles="urn:mpeg:dash:profile:isoff-live:2011"
     type="static" mediaPresentationDuration="PT${loopSeconds}S" minBufferTime="PT2S">
  <Period>
    <AdaptationSet mimeType="video/mp4">
      <SegmentTemplate initialization="head.mp4" media="body.mp4" duration="${loopSeconds}" />
      <Representation id="picture" codecs="avc1.42c01e" width="640" height="360" bandwidth="500000" />
    </AdaptationSet>
  </Period>
</MPD>
`;

/** Answers "/dash/clip.mpd", the manifest of a short silent video, and the two files that it names. */
export async function answerDash({ parts: [, name] }: LabRequest): Promise<Answer> {
  if (name === 'clip.mpd') return typed('application/dash+xml', manifest);
  if (name !== 'head.mp4' && name !== 'body.mp4') return notFound();
  const file = await readFile(await mediaFile('fragments.mp4'));
  // "head.mp4" is the file up to its first fragment. A fragment begins with its length in four bytes, and the
  // name "moof" follows.
  const cut = file.indexOf('moof') - 4;
  return typed('video/mp4', name === 'head.mp4' ? file.subarray(0, cut) : file.subarray(cut));
}
