import path from 'node:path';
import { pathToFileURL } from 'node:url';

// Found at run time: a bench is bundled, and the driver can't be part of a bundle.
export const { openApp }: typeof import('../../scripts/drive.mjs') = await import(
  pathToFileURL(path.resolve('scripts/drive.mjs')).href
);

export const median = (values: readonly number[]) =>
  values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;

export const compare = (anchor: number, subject: number) =>
  `${anchor.toFixed(1)} ms and ${subject.toFixed(1)} ms, ${(subject / anchor).toFixed(2)} times`;
