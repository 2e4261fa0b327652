import type { Provider } from '@qelvo/library';

/** An Xtream account for tests. `changes` replaces some of its fields. */
export const createProvider = (changes: Partial<Provider> = {}): Provider => ({
  id: 'p',
  name: 'Harbour',
  url: '',
  login: 'anna',
  password: 'secret',
  xtreamUrl: 'http://panel.example',
  flag: 0,
  isXtream: true,
  isActive: true,
  allowedFormats: ['ts'],
  selectedFormat: null,
  expirationDate: null,
  ...changes,
});
