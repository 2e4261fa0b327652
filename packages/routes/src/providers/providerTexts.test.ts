import type { Provider } from '@qelvo/library';
import { expect, it } from 'vitest';
import { buildDeleteQuestion, maskProviderSecret } from './providerTexts';

it.each([
  ['Are you sure you want to delete “', 'Are you sure you want to delete “Fjord $&”.'],
  ['Möchten Sie wirklich „', 'Möchten Sie wirklich „Fjord $&”.'],
  ['“ öğesini silmek istediğinizden emin misiniz', '“Fjord $&” öğesini silmek istediğinizden emin misiniz?'],
  ['क्या आप वाकई “ हटाना चाहते हैं', 'क्या आप वाकई “Fjord $&” हटाना चाहते हैं?'],
])('puts the name where the language wants it: %s', (prefix, question) => {
  expect(buildDeleteQuestion({ name: 'Fjord $&' } as Provider, () => prefix)).toBe(question);
});

it('hides how short a password is', () => {
  expect(['', 'ab', 'lighthouse'].map(maskProviderSecret)).toEqual(['•••', '•••', '••••••••••']);
});
