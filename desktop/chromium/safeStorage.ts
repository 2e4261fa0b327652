/*
 * Turns texts into encrypted bytes and back with AES-256-GCM, using one key file in the user-data
 * folder. Both directions read that file anew, and whichever call comes first creates it. Each
 * result carries its own random IV and its tag, so only the key has to be kept apart.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import type { SafeStorage } from 'electron';
import { app } from './app';
import type { ElectronPart } from './electronPart';

const algorithm = 'aes-256-gcm';
const ivLength = 12;
const tagLength = 16;

/**
 * Electron keeps the encryption key in the system's key ring. Here it is in a file that only the user can
 * read.
 */
function readKey(): Buffer {
  const file = path.join(app.getPath('userData'), 'storage.key');
  // An existing key is never replaced, because nothing encrypted with it could be read again.
  if (!existsSync(file)) {
    mkdirSync(path.dirname(file), { recursive: true });
    writeFileSync(file, randomBytes(32), { mode: 0o600 });
  }
  return readFileSync(file);
}

export const safeStorage = {
  isEncryptionAvailable: () => true,
  encryptString(text: string): Buffer {
    const iv = randomBytes(ivLength);
    const cipher = createCipheriv(algorithm, readKey(), iv);
    const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
    // The tag exists only after `final`. A text of 5 bytes gives 12 + 16 + 5 = 33 bytes, and
    // `decryptString` cuts at the same offsets.
    return Buffer.concat([iv, cipher.getAuthTag(), body]);
  },
  decryptString(data: Buffer): string {
    const decipher = createDecipheriv(algorithm, readKey(), data.subarray(0, ivLength));
    // Must come before `final`, which throws if the key, the tag or the data doesn't match.
    decipher.setAuthTag(data.subarray(ivLength, ivLength + tagLength));
    return Buffer.concat([decipher.update(data.subarray(ivLength + tagLength)), decipher.final()]).toString(
      'utf8',
    );
  },
} satisfies ElectronPart<SafeStorage>;
