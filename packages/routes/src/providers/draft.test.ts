/*
 * Checks the two steps between the form and the library: whether a draft may be sent, and which
 * provider record it becomes. Both work on plain values, so the cases are tables of drafts and
 * results.
 */
import type { Provider } from '@qelvo/library';
import { describe, expect, it } from 'vitest';
import {
  buildProviderRecordFromDraft,
  createFileDraft,
  createProviderDraft,
  isProviderDraftValid,
  type ProviderDraft,
} from './draft';

const sourceId = '0b0e7d1c-52a8-4c8e-9d7c-3f1f6a1f2b3c';
/**
 * The address repeats the id and the name of the source, because a file draft is valid when all
 * three agree. The upper-case ending shows that it is removed whatever its case.
 */
const file = createFileDraft({
  sourceId,
  displayName: 'News.M3U8',
  providerUrl: `https://managed-m3u.qelvo.invalid/${sourceId}/News.M3U8`,
});
const url = (address: string): ProviderDraft => ({
  ...createProviderDraft('url'),
  name: ' Isles ',
  url: address,
});
/**
 * The user name and the address get trimmed, but the password doesn't. Two spaces are therefore a
 * valid password and must reach the record unchanged.
 */
const panel: ProviderDraft = {
  ...createProviderDraft('xtream'),
  name: 'Northlight',
  username: ' runa ',
  password: '  ',
  xtreamUrl: ' http://panel.example/base?x=1 ',
};

describe('isProviderDraftValid', () => {
  // The validity check reads just the names of stored providers, hence the cast. "Harbour " and
  // "HARBOUR" both become the key "harbour" and so conflict.
  const stored = [{ name: 'Harbour ' }] as Provider[];
  it.each<[string, ProviderDraft, boolean]>([
    ['an address', url(' https://isles.example/all.m3u '), true],
    ['another scheme', url('ftp://isles.example/all.m3u'), false],
    ['an address without a scheme', url('isles.example/all.m3u'), false],
    ['a name that only differs in its case', { ...url('https://isles.example'), name: 'HARBOUR' }, false],
    ['no name', { ...url('https://isles.example'), name: ' ' }, false],
    ['a password of spaces', panel, true],
    ['a user name of spaces', { ...panel, username: ' ' }, false],
    ['a file', file, true],
    ['a file under an address that is not its own', { ...file, url: `${file.url}8` }, false],
  ])('%s', (_, draft, isValid) => expect(isProviderDraftValid(draft, stored)).toBe(isValid));
});

describe('buildProviderRecordFromDraft', () => {
  // In a query "+" stands for a space and "%2B" for a plus, so "+c%2B" is read as " c+". An
  // account found this way keeps the origin of its address, while a typed panel address also keeps
  // its path and query. `toMatchObject` ignores unlisted fields such as the random id.
  it.each<[string, ProviderDraft, Partial<Provider>]>([
    [
      'finds the panel account in an address, and leaves its password as it is',
      url('http://panel.example:8080/get.php?username=a%2Bb&password=+c%2B&type=m3u'),
      {
        name: 'Isles',
        isXtream: true,
        url: '',
        xtreamUrl: 'http://panel.example:8080',
        login: 'a+b',
        password: ' c+',
      },
    ],
    [
      'takes an address with half an account for a playlist',
      url('http://panel.example/get.php?username=a&password='),
      { isXtream: false, url: 'http://panel.example/get.php?username=a&password=', xtreamUrl: '', login: '' },
    ],
    [
      'keeps the path of a panel',
      panel,
      { isXtream: true, login: 'runa', password: '  ', xtreamUrl: 'http://panel.example/base?x=1' },
    ],
    ['names a file without its ending', file, { name: 'News', isXtream: false, url: file.url }],
  ])('%s', (_, draft, record) => expect(buildProviderRecordFromDraft(draft)).toMatchObject(record));
});
