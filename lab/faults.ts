/*
 * Keeps the list of faults that are switched on and works out which of them apply to a request.
 * Tests switch them through FaultControl, and a browser can do the same through the "/faults"
 * paths. For each request the server side calls meet, which matches path and action, counts down
 * limited faults and returns a view of what it found. The table of kinds feeds the FaultKind type,
 * the check of the query and the page of links, so a new kind needs to be added only there.
 */
import { type Answer, json, page } from './answer.ts';

/** The faults that a test can switch on. The texts also say what `value` means for a fault. */
const faultKinds = {
  status: 'answers with this status, e.g. 401, 403 or 500 (default 500)',
  refused: 'the panel answers 200 with auth 0, or with auth 1 and this status, e.g. "Banned"',
  'one-by-one': 'the panel refuses a request while it answers another',
  expired: 'the account ran out yesterday',
  slow: 'waits this many milliseconds before it answers (default 5000)',
  silent: 'accepts the request and never answers',
  cut: 'ends the connection after this part of the body, or after this many bytes above 1 (default 0.5)',
  stall: 'sends this part of the body, or this many bytes above 1, and then nothing more (default 0.5)',
  throttle: 'sends at most this many bytes a second (default 250000)',
  gzip: 'compresses the body, asked or not',
  type: 'answers with this content type (default text/html)',
  'no-ranges': 'ignores ranges and sends the whole file',
  length: 'the file has this part of its length (default 0.9), as if it had been replaced',
  redirect: 'redirects this many times before it answers (default 1)',
  notice: 'a film is only a notice of 5 seconds',
  connections: 'refuses a stream while this many others are open (default 1)',
  lingering: 'an ended stream counts as open for this many seconds more (default 8)',
  'late-index': 'films in MP4 have their index at the end of the file',
  'no-hls': 'there is no HLS, although the panel names it among its formats',
  segments: 'the parts of an HLS stream have names that end with this, e.g. ".jpg" (default: with nothing)',
  clock: "a channel's time stamps jump by this many seconds (default -2), 3 seconds after it was opened",
  adverts: 'every second segment of an HLS channel is an advert, with time stamps of its own',
  page: 'answers with a web page',
  empty: 'answers with an empty list or playlist',
  says: 'answers 200 with this JSON text (default: a complaint about too many requests)',
  account: 'the panel answers with the account, as older ones do to actions that they lack',
  unlisted:
    'the panel leaves its first categories out of their list, so many (default 1), but not their items',
  shared: 'every third item is in the next category too, and names both in "category_ids"',
  untagged: 'the first films have no tag before their titles, and begin with the same word',
  episodes: 'episodes come as a list of seasons, or with the value "flat" as one list',
  specials: 'the seasons of a series are numbered from 0, which stands for its specials',
  'plain-guide': 'the texts of the guide are not in base64',
  'drive-full': 'Drive refuses an upload for lack of room',
  'rate-limit': 'Drive refuses because it is asked too often',
  'short-token': 'a Drive sign-in runs out after this many seconds (default 5)',
  huge: 'the playlist grows by this many megabytes (default 200)',
} as const;

export type FaultKind = keyof typeof faultKinds;

export interface Fault {
  readonly kind: FaultKind;
  /**
   * A text when it comes from a URL; the methods of MetFaults convert it to what the reader needs.
   */
  readonly value?: number | string;
  /** The fault applies only to requests whose path begins with this text, for example "/movie/". */
  readonly path?: string;
  /**
   * The fault applies only to requests to "player_api.php" with this `action`. "login" means requests without
   * an action.
   */
  readonly action?: string;
  /** The fault ends after this many requests. Without `times`, it applies to all of them. */
  readonly times?: number;
}

export interface FaultControl {
  /** Switches a fault on, and returns a function that switches it off. */
  set(fault: Fault): () => void;
  clear(): void;
  list(): readonly Fault[];
}

/** The faults that apply to one request. */
export interface MetFaults {
  has(kind: FaultKind): boolean;
  /**
   * The fault's value, or `fallback` if it has none. Undefined when the fault doesn't apply to the request.
   */
  number(kind: FaultKind, fallback: number): number | undefined;
  text(kind: FaultKind, fallback: string): string | undefined;
}

/**
 * Pairs a fault, which stays unchanged, with its own countdown. The same fault object can
 * therefore be set twice and counted separately.
 */
interface ActiveFault {
  readonly fault: Fault;
  /**
   * Infinity for a fault without `times`, which counting down never changes.
   */
  left: number;
}

export interface Faults extends FaultControl {
  /**
   * Counts as well as looks up: a second call for the same request would use up another turn of
   * each limited fault.
   */
  meet(path: string, action: string | undefined): MetFaults;
}

export function createFaults(): Faults {
  let active: ActiveFault[] = [];
  return {
    set(fault) {
      const entry = { fault, left: fault.times ?? Number.POSITIVE_INFINITY };
      active.push(entry);
      return () => {
        // Compares the entry itself, not its kind, so other faults of the same kind stay on.
        // Calling this again, or after the fault has run out, changes nothing.
        active = active.filter((other) => other !== entry);
      };
    },
    clear() {
      active = [];
    },
    // Shows the turns that remain: a fault set with `times` 3 is listed with 2 after one request.
    // The spread makes a copy, so the caller's object isn't changed.
    list: () => active.map(({ fault, left }) => (Number.isFinite(left) ? { ...fault, times: left } : fault)),
    meet(path, action) {
      const met = new Map<FaultKind, Fault>();
      for (const entry of active) {
        const { fault } = entry;
        // The earliest fault of a kind that matches wins, and later ones are neither used nor
        // counted meanwhile. Status 401 with `times` 1, followed by status 500, therefore gives
        // 401 to the first request and 500 to the next.
        if (met.has(fault.kind)) continue;
        if (fault.path !== undefined && !path.startsWith(fault.path)) continue;
        // A plain comparison, so the caller must pass "login" itself for a request without an
        // action. With undefined, only faults that name no action can match.
        if (fault.action !== undefined && fault.action !== action) continue;
        met.set(fault.kind, fault);
        // Reached only after all the conditions hold, so requests that don't match use up no
        // turns.
        entry.left--;
      }
      // Drops faults that have just had their last turn. They still apply to this request, because
      // `met` holds them separately.
      active = active.filter(({ left }) => left > 0);
      return {
        has: (kind) => met.has(kind),
        number(kind, fallback) {
          const fault = met.get(kind);
          // Only a missing value takes the fallback, so an explicit 0 counts. The text "0.5"
          // becomes 0.5, and a text that is no number becomes NaN.
          return fault && (fault.value === undefined ? fallback : Number(fault.value));
        },
        text(kind, fallback) {
          const fault = met.get(kind);
          return fault && String(fault.value ?? fallback);
        },
      };
    },
  };
}

/**
 * Answers "/faults", which shows all faults, "/faults/set?kind=…", which switches one on, and
 * "/faults/clear", which ends all. Undefined for every other path.
 */
export function answerFaultSwitch(url: URL, faults: FaultControl): Answer | undefined {
  const { pathname, searchParams } = url;
  // This path shows the page with links, while setting and clearing fall through to the end and
  // answer with the new list as JSON.
  if (pathname === '/faults') return page('Faults', describeSwitches(faults));
  if (pathname === '/faults/clear') faults.clear();
  else if (pathname === '/faults/set') {
    const fault = readFault(searchParams);
    if (!fault) return json({ error: 'Unknown kind.', kinds: faultKinds }, 400);
    // The function that would switch this fault off again is not kept, so it lasts until
    // "/faults/clear" or until its `times` run out.
    faults.set(fault);
  } else return undefined;
  return json(faults.list());
}

/**
 * Returns undefined for a missing or unknown kind, which the caller answers with status 400 and
 * the table of kinds.
 */
function readFault(query: URLSearchParams): Fault | undefined {
  const kind = query.get('kind') ?? '';
  // Looks at the table's own keys only, so an inherited name such as "toString" isn't taken for a
  // kind.
  if (!Object.hasOwn(faultKinds, kind)) return undefined;
  const [value, path, action, times] = ['value', 'path', 'action', 'times'].map((key) => query.get(key));
  // Spreading null, an empty text or false adds no property, so absent parameters leave their
  // fields out. "times=2" gives 2, while 0, a negative number or a word is ignored and leaves the
  // fault without a limit.
  return {
    kind: kind as FaultKind,
    ...(value && { value }),
    ...(path && { path }),
    ...(action && { action }),
    ...(Number(times) > 0 && { times: Number(times) }),
  };
}

function describeSwitches(faults: FaultControl): string {
  // The descriptions go into the page as they are, so they mustn't contain markup characters.
  const rows = Object.entries(faultKinds).map(
    ([kind, text]) => `<li><a href="/faults/set?kind=${kind}">${kind}</a>: ${text}</li>`,
  );
  // Values in the list can come from a URL, so "<" is replaced to stop them from opening a tag in
  // the page.
  return `<p>Now: ${JSON.stringify(faults.list()).replaceAll('<', '&lt;')} <a href="/faults/clear">clear</a></p>
<ul>${rows.join('\n')}</ul>
<p>Add <code>&amp;value=… &amp;path=/movie/ &amp;action=get_vod_streams &amp;times=1</code> to say how much, where and how often.</p>`;
}
