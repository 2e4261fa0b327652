// The lab is an invented provider on this machine, to try and test the app with.
//
//   npm run lab                      starts it, and prints the URLs and passwords to enter in the app
//   npm run lab -- --items 100000    a larger catalogue, up to 200,000 channels, films and series
//   npm run lab -- --port 9000       another port than 8099 (0: any free one)
//
// The page /faults lists errors that can be switched on. This one cuts the next film off at 90 %:
//   curl 'http://127.0.0.1:8099/faults/set?kind=cut&value=0.9&path=/movie/&times=1'
//
// To use posters, logos and scenes of your own (SVG), set the variable QELVO_LAB_ART to their folder.
// Tests start the lab in their own process: `const lab = await startLab()` from lab/index.ts.

import { parseArgs } from 'node:util';
import { prepareMedia, startLab } from './index.ts';

const { values } = parseArgs({
  options: { port: { type: 'string', default: '8099' }, items: { type: 'string', default: '12000' } },
});
const [port, items] = [Number(values.port), Number(values.items)];
if (Number.isNaN(port + items)) throw new Error('--port and --items want a number.');
export const lab = await startLab({ port, items }).catch((error: NodeJS.ErrnoException) => {
  if (error.code !== 'EADDRINUSE') throw error;
  throw new Error(
    `Port ${port} is taken, perhaps by another lab: "-- --port 0" after the command takes a free one.`,
  );
});
const { baseUrl, panel, counts, categoryCounts } = lab;
const login = new URLSearchParams({ username: panel.username, password: panel.password });

console.log(`
Panel         ${panel.url}   user name ${panel.username}   password ${panel.password}
Playlist      ${lab.m3uUrl}
              ${baseUrl}/get.php?${login}&type=m3u_plus&output=ts
Untidy one    ${lab.untidyM3uUrl}
Catalogue     ${counts.live} channels, ${counts.movie} films, ${counts.serie} series
              in ${categoryCounts.live}, ${categoryCounts.movie} and ${categoryCounts.serie} categories
Live channel  ${baseUrl}/live/${panel.username}/${panel.password}/1001.ts   (or .m3u8)
Film          ${baseUrl}/movie/${panel.username}/${panel.password}/1000001.mp4   (or .mkv)
Film database ${lab.filmDatabase.url}   pictures ${lab.filmDatabase.imageUrl}   token ${lab.filmDatabase.token}
Phone         ${baseUrl}   send the open form with ${baseUrl}/phone/fill
Drive         ${baseUrl}   the sign-in page comes from the app; backups last as long as the lab runs
Faults        ${baseUrl}/faults
Requests      ${baseUrl}/requests
`);

prepareMedia().catch((error: Error) => console.error(error.message));
