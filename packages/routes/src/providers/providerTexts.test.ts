import type { Provider } from '@qelvo/library';
import { expect, it } from 'vitest';
import { buildDeleteQuestion, getProviderEndpoint, maskProviderSecret } from './providerTexts';

it.each([
  ['Are you sure you want to delete “', 'Are you sure you want to delete “Fjord $&”.'],
  ['Möchten Sie wirklich „', 'Möchten Sie wirklich „Fjord $&”.'],
  ['“ öğesini silmek istediğinizden emin misiniz', '“Fjord $&” öğesini silmek istediğinizden emin misiniz?'],
  ['क्या आप वाकई “ हटाना चाहते हैं', 'क्या आप वाकई “Fjord $&” हटाना चाहते हैं?'],
])('puts the name where the language wants it: %s', (prefix, question) => {
  expect(buildDeleteQuestion({ name: 'Fjord $&' } as Provider, () => prefix)).toBe(question);
});

it.each([
  [
    'http://tv.example/get.php?username=a&password=lamp&type=m3u',
    'http://tv.example/get.php?username=a&password=••••&type=m3u',
  ],
  ['http://runa:l@mp@tv.example:8080/list.m3u', 'http://runa:••••@tv.example:8080/list.m3u'],
  ['http://tv.example:8080/runa@home.m3u', 'http://tv.example:8080/runa@home.m3u'],
])('shows no password in the address %s', (url, shown) => {
  expect(getProviderEndpoint({ isXtream: false, url } as Provider)).toBe(shown);
});

it('hides how short a password is', () => {
  expect(['', 'ab', 'lighthouse'].map(maskProviderSecret)).toEqual(['•••', '•••', '••••••••••']);
});
