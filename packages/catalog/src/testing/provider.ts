import type { Provider } from '@qelvo/library';

/** A panel account for tests, with these fields in place of its own. */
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
