/*
 * Turns the provider's account and catalogue into the JSON that a panel client asks for.
 * answerPanel settles the login first and then lets the `action` parameter choose the answer; the
 * request's faults can change both. Lists of channels, films and series pass through chosenItems,
 * which picks indexes, and jsonList, which writes one item at a time. The describing functions
 * vary types, spellings and gaps by an item's index, so an item keeps its form from one request to
 * the next. No state is kept here between requests, and only the login and the guide read the
 * clock.
 */
import { type Answer, inChunks, json, type LabRequest, typed } from './answer.ts';
import {
  type Catalogue,
  type Category,
  type Channel,
  type ContentType,
  indexOfId,
  itemsOf,
  type Title,
} from './catalogue/catalogue.ts';
import { type Airing, listAirings } from './catalogue/guide.ts';
import { mix } from './catalogue/pick.ts';

/**
 * describeLogin and the playlist's channelLines spread this object whole, so a field added here
 * would also turn up in the login answer and in the guide URLs of the M3U list.
 */
export interface Account {
  readonly username: string;
  readonly password: string;
}

export interface Provider {
  /**
   * Has no slash at the end, because the URLs are built by appending a path that begins with one.
   */
  readonly baseUrl: string;
  readonly account: Account;
  readonly catalogue: Catalogue;
  /** Seconds since the epoch. */
  readonly startedAt: number;
}

const day = 86_400;
/**
 * Under the fault "untagged", the films with index 0 to 3 get these as `title`, while their `name`
 * keeps the category's prefix.
 */
const untaggedTitles = ['Night Ferry', 'Night Market', 'Night Porters', 'Nightfall at Sea'];

/** Answers requests to "player_api.php", the JSON API of an Xtream server. */
export function answerPanel(provider: Provider, { url, faults }: LabRequest): Answer {
  const { catalogue, account } = provider;
  const query = url.searchParams;
  const isRefused = query.get('username') !== account.username || query.get('password') !== account.password;
  // Three cases follow. A text such as "Banned" gives a login with that status and empty lists,
  // even if the password is wrong. An empty text refuses the login whatever the password is.
  // Undefined leaves the decision to the user name and password.
  const barredStatus = faults.text('refused', '');
  if (barredStatus) return json(query.has('action') ? [] : { user_info: { auth: 1, status: barredStatus } });
  if (isRefused || barredStatus === '') return json({ user_info: { auth: 0 } });

  const isShared = faults.has('shared');
  const categoryId = query.get('category_id');
  const list = (type: ContentType, describe: (index: number) => object) => {
    const describeShared = (index: number) => {
      // An item in categories 7 and 8 names both in `category_ids`. Its `category_id` is the one
      // asked for, so "8" in a request for category 8, and "7" when no category is given.
      const ids = listCategoryIds(catalogue, type, index);
      return { ...describe(index), category_id: categoryId ?? String(ids[0]), category_ids: ids };
    };
    const items = chosenItems(catalogue, type, categoryId, isShared);
    return typed('application/json', inChunks(jsonList(items, isShared ? describeShared : describe)));
  };
  const categories = (type: ContentType) =>
    json(catalogue.categories[type].map(describeCategory).slice(faults.number('unlisted', 1)));
  // The fault "account" discards the action, so each accepted request gets the login answer, even
  // one that asks for a list.
  const action = faults.has('account') ? '' : (query.get('action') ?? '');
  switch (action) {
    case '':
      return json(describeLogin(provider, faults.has('expired')));
    case 'get_live_categories':
      return categories('live');
    case 'get_vod_categories':
      return categories('movie');
    case 'get_series_categories':
      return categories('serie');
    case 'get_live_streams':
      return list('live', (index) => describeChannel(provider, catalogue.channel(index)));
    case 'get_vod_streams':
      return list('movie', (index) => ({
        ...describeFilm(provider, catalogue.title('movie', index)),
        ...(faults.has('untagged') && index < untaggedTitles.length && { title: untaggedTitles[index] }),
      }));
    case 'get_series':
      return list('serie', (index) => describeSeries(provider, catalogue.title('serie', index)));
    case 'get_series_info':
      return answerSeriesInfo(
        provider,
        indexOfId('serie', Number(query.get('series_id'))),
        faults.text('episodes', 'seasons'),
        faults.has('specials') ? 0 : 1,
      );
    case 'get_short_epg':
    case 'get_simple_data_table':
      return answerGuide(
        provider,
        indexOfId('live', Number(query.get('stream_id'))),
        action === 'get_short_epg',
        faults.has('plain-guide') ? 'utf8' : 'base64',
      );
    default:
      return json([]);
  }
}

function describeLogin({ account, baseUrl, startedAt }: Provider, isExpired: boolean) {
  // `port` is an empty string when the base URL uses the default port of its scheme.
  const { hostname, port } = new URL(baseUrl);
  const now = Math.floor(Date.now() / 1000);
  return {
    user_info: {
      ...account,
      message: 'Welcome aboard',
      auth: 1,
      status: isExpired ? 'Expired' : 'Active',
      exp_date: String(isExpired ? now - day : startedAt + 400 * day),
      is_trial: '0',
      active_cons: '0',
      created_at: String(startedAt - 30 * day),
      max_connections: '4',
      allowed_output_formats: ['m3u8', 'ts', 'rtmp'],
    },
    server_info: { url: hostname, port, server_protocol: 'http', timezone: 'UTC', timestamp_now: now },
  };
}

function chosenItems(
  catalogue: Catalogue,
  type: ContentType,
  categoryId: string | null,
  isShared: boolean,
): Iterable<number> {
  // The keys of an empty array of this length are 0 to count - 1, so no list of numbers has to be
  // built. The iterator can be walked only once.
  const all = Array(catalogue.counts[type]).keys();
  const id = Number(categoryId);
  if (categoryId === null) return all;
  // An item can belong to a second category here, so itemsOf, which starts from one category,
  // isn't enough and each item is checked.
  if (isShared) return [...all].filter((index) => listCategoryIds(catalogue, type, index).includes(id));
  const category = catalogue.categories[type].find((candidate) => candidate.id === id);
  return category ? itemsOf(category) : [];
}

/** Returns the ids of the categories in which the fault "shared" lists an item. */
function listCategoryIds(catalogue: Catalogue, type: ContentType, index: number): number[] {
  const { category } = type === 'live' ? catalogue.channel(index) : catalogue.title(type, index);
  // The second category is the one whose id is higher by one. Items with index 0, 3, 6 and so on
  // get it; in a category without such a successor they keep just their own.
  const next = catalogue.categories[type].find(({ id }) => id === category.id + 1);
  return next && index % 3 === 0 ? [category.id, next.id] : [category.id];
}

/**
 * The separator also remembers whether anything was written. Two items give "[{…}", ",\n{…}" and
 * "]"; no items leave it at "[", and the whole output is "[]".
 */
function* jsonList(items: Iterable<number>, describe: (index: number) => unknown): Generator<string> {
  let separator = '[';
  for (const index of items) {
    yield separator + JSON.stringify(describe(index));
    separator = ',\n';
  }
  yield separator === '[' ? '[]' : ']';
}

/**
 * `position` is the place in the full list, since answerPanel maps before it slices. So the fault
 * "unlisted" drops categories without changing how the others give their count.
 */
function describeCategory({ id, name, size }: Category, position: number) {
  // Only some real servers say how many items a category has, and they use different fields.
  const count =
    position % 3 === 0 ? { category_count: String(size) } : position % 3 === 1 ? { count: size } : {};
  return { category_id: String(id), category_name: name, parent_id: 0, ...count };
}

/**
 * The type of `stream_id` depends on the index: 4, 9 and 14 send a string, the others a number.
 * The icon is null from index 18 on at each multiple of 9, so at 18, 27 and 36.
 */
function describeChannel({ baseUrl }: Provider, channel: Channel) {
  const { index, id, name, art, category } = channel;
  return {
    num: index + 1,
    name,
    stream_type: 'live',
    stream_id: index % 5 === 4 ? String(id) : id,
    stream_icon: index >= 18 && index % 9 === 0 ? null : `${baseUrl}/art/logos/${art}.svg`,
    epg_channel_id: channel.hasGuide ? `${art}.lab` : null,
    added: String(addedAt(index)),
    category_id: String(category.id),
    custom_sid: '',
    direct_source: '',
    ...(channel.catchup && describeCatchup(index)),
  };
}

/** Says that a channel can replay past programmes, in one of the three ways that real servers use. */
function describeCatchup(index: number) {
  // Index 1 gives `catchup_days`, 2 gives `timeshift`, and 3 and 4 give `tv_archive` with the
  // duration as "72" and as 72.
  if (index % 4 === 1) return { catchup_days: '7' };
  if (index % 4 === 2) return { timeshift: 48 };
  return { tv_archive: 1, tv_archive_duration: index % 4 ? '72' : 72 };
}

function describeFilm({ baseUrl }: Provider, film: Title) {
  const { index, id, title, category, year, rating, extension } = film;
  // The first 60 films always have a poster, rating, year and extension, though the types still
  // vary. Later ones have gaps: 63 lacks the extension, 65 the rating, 66 the year and 68 the
  // poster.
  const isShowcase = index < 60;
  return {
    num: index % 7 === 6 ? String(index + 1) : index + 1,
    name: category.prefix + title,
    ...(index % 4 === 0 && { title: category.prefix + title }),
    stream_type: 'movie',
    stream_id: index % 5 === 4 ? String(id) : id,
    stream_icon: !isShowcase && index % 17 === 0 ? '' : posterUrl(baseUrl, film),
    rating: !isShowcase && index % 13 === 0 ? '' : index % 3 === 0 ? `${rating}/10` : rating,
    ...((isShowcase || index % 11 !== 0) && { year: index % 2 ? String(year) : year }),
    added: spellDate(addedAt(index), index),
    category_id: index % 2 ? String(category.id) : category.id,
    ...((isShowcase || index % 10 !== 3) && { container_extension: extension }),
  };
}

function describeSeries({ baseUrl }: Provider, series: Title) {
  const { index, id, title, category, year, rating } = series;
  return {
    num: index + 1,
    name: category.prefix + title,
    series_id: id,
    cover: posterUrl(baseUrl, series),
    plot: '',
    releaseDate: `${year}-03-14`,
    last_modified: String(addedAt(index)),
    rating: String(rating),
    category_id: String(category.id),
  };
}

function answerSeriesInfo(
  { baseUrl, catalogue }: Provider,
  index: number,
  listForm: string | undefined,
  firstSeason: number,
): Answer {
  // Written as a negated range so that NaN is turned away too; `index < 0 || index >= count` would
  // let it through.
  if (!(index >= 0 && index < catalogue.counts.serie)) return json([]);
  const series = catalogue.title('serie', index);
  const seasons: Record<string, unknown[]> = {};
  for (const episode of catalogue.episodes(series)) {
    const { id, number, title, plot, art, extension } = episode;
    // The catalogue counts seasons from 1. With `firstSeason` 0, its season 1 is sent as season 0
    // and season 2 as season 1.
    const season = episode.season - 1 + firstSeason;
    seasons[season] ??= [];
    seasons[season].push({
      id: String(id),
      episode_num: index % 2 ? String(number) : number,
      title,
      container_extension: extension,
      season,
      added: String(addedAt(index)),
      info: { plot, duration: '00:48:00', movie_image: `${baseUrl}/art/scenes/${art}.svg` },
    });
  }
  // Some real servers send the seasons as a list, in which the position is the season's number. So an empty
  // season 0 comes first.
  const list = [[], ...Object.values(seasons)];
  // Without a form, the seasons stay an object with season numbers as keys. "flat" puts all
  // episodes into one list, and any other text gives a list of lists.
  const episodes = listForm === 'flat' ? list.flat() : listForm ? list : seasons;
  // The cast holds because describeSeries reads only `baseUrl` from the provider. If it read more,
  // the compiler wouldn't notice that the value is absent here.
  return json({ info: describeSeries({ baseUrl } as Provider, series), episodes });
}

function answerGuide(
  { catalogue, startedAt }: Provider,
  index: number,
  isShort: boolean,
  encoding: BufferEncoding,
): Answer {
  if (!(index >= 0 && index < catalogue.counts.live)) return json({ epg_listings: [] });
  const channel = catalogue.channel(index);
  const now = Math.floor(Date.now() / 1000);
  // The short guide looks 12 hours ahead; the full one runs from 3 days back to 2 days ahead,
  // which gives `has_archive` finished programmes to mark.
  const span = isShort ? [now, now + day / 2] : [now - 3 * day, now + 2 * day];
  const airings = listAirings(channel, span[0] ?? now, span[1] ?? now, startedAt);
  // In the short guide, some real servers list only the programme that is on air.
  const length = isShort ? (index % 11 === 5 ? 1 : 4) : airings.length;
  return json({
    epg_listings: airings.slice(0, length).map((airing) => describeAiring(channel, airing, now, encoding)),
  });
}

/**
 * `stop` is exclusive: at the second when one programme ends and the next begins, only the next is
 * playing and the first already counts as past. `now` comes from the caller, so all entries of an
 * answer are judged by the same moment.
 */
function describeAiring(
  channel: Channel,
  { start, stop, title, text }: Airing,
  now: number,
  encoding: BufferEncoding,
) {
  // Cuts the ISO form down to date and time in UTC, which matches the `timezone` in describeLogin.
  const spell = (seconds: number) => new Date(seconds * 1000).toISOString().slice(0, 19).replace('T', ' ');
  return {
    id: `${channel.id}${start / 60}`,
    epg_id: String(channel.id),
    title: Buffer.from(title).toString(encoding),
    lang: channel.category.language,
    start: spell(start),
    end: spell(stop),
    description: Buffer.from(text).toString(encoding),
    channel_id: `${channel.art}.lab`,
    start_timestamp: String(start),
    stop_timestamp: String(stop),
    now_playing: start <= now && now < stop ? 1 : 0,
    has_archive: channel.catchup && stop <= now ? 1 : 0,
  };
}

export function posterUrl(baseUrl: string, { art }: Title): string {
  return `${baseUrl}/art/posters/${art}.svg`;
}

/**
 * Counts back from a fixed second, not from the clock, and the remainder keeps the distance under
 * 900 days, or 77,760,000 seconds.
 */
function addedAt(index: number): number {
  return 1_780_000_000 - (mix(71, index) % (900 * day));
}

/**
 * Index 0 gives seconds as a string, 1 milliseconds as a number, 2 an ISO date and 3 seconds as a
 * number; then the pattern repeats.
 */
function spellDate(seconds: number, index: number): string | number {
  if (index % 4 === 1) return seconds * 1000;
  if (index % 4 === 2) return new Date(seconds * 1000).toISOString();
  return index % 4 === 3 ? seconds : String(seconds);
}
