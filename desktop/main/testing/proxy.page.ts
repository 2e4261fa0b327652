/** Measures how many megabytes a second a page reads from a URL. */
export default async function measureRead(url: string) {
  const startedAt = performance.now();
  const { body } = await fetch(url);
  const reader = body?.getReader();
  let length = 0;
  for (let part = await reader?.read(); part?.value; part = await reader?.read()) length += part.value.length;
  return length / 1024 ** 2 / ((performance.now() - startedAt) / 1000);
}
