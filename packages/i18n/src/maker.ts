const setting = (value: unknown, fallback: string) =>
  typeof value === 'string' && value.trim() !== '' ? value.trim() : fallback;

const siteUrl = setting(import.meta.env?.VITE_QELVO_SITE_URL, 'https://qelvo.example').replace(/\/+$/, '');

/** URLs and email address of the people behind the application. They are set when the app is built. */
export const maker = {
  siteUrl,
  siteName: siteUrl.replace(/^https?:\/\//, ''),
  platformsUrl: setting(import.meta.env?.VITE_QELVO_PLATFORMS_URL, `${siteUrl}/platforms`),
  supportEmail: setting(import.meta.env?.VITE_QELVO_SUPPORT_EMAIL, 'help@qelvo.example'),
};
