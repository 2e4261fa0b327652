// The entries that a person sees first are written by hand here. All others are invented by code. `art` is
// the name of an entry's picture.

export interface Programme {
  /**
   * Hours and minutes on the guide's shifted clock, not the real time of day. Entries must be in
   * ascending order and before midnight, because `planDay` takes the start of the next entry as
   * the stop of this one: 20:00 followed by 21:00 makes a programme of one hour.
   */
  readonly start: string;
  /**
   * `planDay` makes no programme from the last entry of an evening, so a title there would not
   * appear.
   */
  readonly title: string;
  readonly text?: string;
}

/**
 * Has no id and no category, because both follow from the position in `showcaseChannels`, which
 * serves as the channel's index.
 */
export interface ShowcaseChannel {
  /**
   * Also the text that `drawLogo` receives for the channel's picture, because `nameOfArt` finds it
   * by `art`.
   */
  readonly name: string;
  /**
   * The file name without ".svg". It must not have a form such as `channel-7`, which `nameOfArt`
   * reads as the channel with index 7. The names `square`, `tall` and `gone` have answers of their
   * own in `artwork.ts`.
   */
  readonly art: string;
  /**
   * Leaving it out means no catch-up; the choice by seed in `createCatalogue` is for invented
   * channels only.
   */
  readonly catchup?: true;
  /**
   * The programmes of one evening. The last entry has no title and only gives the evening's end; `guide.ts`
   * invents the rest of the day.
   */
  readonly evening?: readonly Programme[];
}

/**
 * With a start alone it makes the entry that ends an evening, as in `programme('23:30')`. A
 * missing text is left out as a key and not set to undefined, which TypeScript would reject under
 * `exactOptionalPropertyTypes`.
 */
const programme = (start: string, title = '', text?: string): Programme =>
  text === undefined ? { start, title } : { start, title, text };

/**
 * The order matters. The first entry gets index 0 and id 1001, and the first 18 fill the category
 * "Living Room", whose size is 18; the last four open the next category. An entry added in the
 * middle changes the ids of all that follow and pushes one channel out of the first category. Each
 * evening here has a programme that is on air at 20:45, the time at which the guide starts.
 */
export const showcaseChannels: readonly ShowcaseChannel[] = [
  {
    name: 'Tideline One HD',
    art: 'tideline-one',
    catchup: true,
    evening: [
      programme('19:30', 'Harbour Report'),
      programme(
        '20:00',
        'The Harbour Kitchen',
        'Two cooks, one quay, and whatever the boats bring in before dark.',
      ),
      programme('21:00', 'Nine O’Clock Tide'),
      programme('21:45', 'Paper Comets'),
      programme('23:30'),
    ],
  },
  {
    name: 'Tideline Two HD',
    art: 'tideline-two',
    catchup: true,
    evening: [
      programme('20:30', 'Quiz Night at the Pier'),
      programme('21:15', 'Letters from the Breakwater'),
      programme('22:00'),
    ],
  },
  {
    name: 'Kestrel News',
    art: 'kestrel',
    evening: [
      programme('20:30', 'Evening Bulletin with Mara Oduya'),
      programme('21:00', 'The Desk'),
      programme('21:30', 'Kestrel Weather and Roads'),
      programme('22:00', 'World Tonight'),
      programme('22:45'),
    ],
  },
  {
    name: 'Brix Sport 1 4K',
    art: 'brix',
    catchup: true,
    evening: [
      programme('18:45', 'Velo Classic, stage four: Orla to Talva'),
      programme('21:30', 'The Podium'),
      programme('22:00'),
    ],
  },
  {
    name: 'Fernwild',
    art: 'fernwild',
    catchup: true,
    evening: [
      programme(
        '20:15',
        'Otters of the Northern Fjord',
        'A family of five learns to fish under the ice, and to share what it catches.',
      ),
      programme('21:05', 'Saltmarsh, a year'),
      programme('22:00', 'What the Owl Heard'),
      programme(
        '22:45',
        'Alone on Lake Isen',
        'Eleven weeks, one canoe and a lake that is still on no map. Wilma Strand paddles from the thaw to the first frost, and films what comes to the water when nobody speaks.',
      ),
      programme('23:35'),
    ],
  },
  {
    name: 'Corvo Cinema',
    art: 'corvo',
    catchup: true,
    evening: [
      programme('20:15', 'The Last Ferry to Brannoch'),
      programme('22:10', 'The Fox Hour'),
      programme('23:55'),
    ],
  },
  {
    name: 'Pallas Arts',
    art: 'pallas',
    evening: [
      programme('20:00', 'The Third Violin: a rehearsal'),
      programme('21:40', 'Drawing with Smoke'),
      programme('22:30'),
    ],
  },
  {
    name: 'Θόλος TV',
    art: 'tholos',
    evening: [
      programme('20:30', 'Το φως στο λιμάνι'),
      programme('21:20', 'Μικρές ιστορίες του βορρά'),
      programme('22:10'),
    ],
  },
  {
    name: 'दीपा टीवी',
    art: 'deepa',
    evening: [
      programme('20:00', 'रात की आख़िरी नाव'),
      programme('21:00', 'दीपस्तंभ की चिट्ठियाँ'),
      programme('22:00'),
    ],
  },
  {
    name: '北岸卫视',
    art: 'beian',
    catchup: true,
    evening: [
      programme('20:35', '灯塔看守人'),
      programme('21:25', '夜航船'),
      programme('22:20', '海边食堂'),
      programme('23:00'),
    ],
  },
  {
    name: 'Drehwerk',
    art: 'drehwerk',
    evening: [
      programme('20:15', 'Wie baut man eine Kirchturmuhr?'),
      programme('21:00', 'Späne, Öl und Feierabend'),
      programme('21:45'),
    ],
  },
  {
    name: 'Junebug',
    art: 'junebug',
    evening: [
      programme('20:40', 'Captain Pumpernickel and the Singing Buoy'),
      programme('20:55', 'Goodnight, Lighthouse'),
      programme('21:10'),
    ],
  },
  { name: 'Nimbo Weather', art: 'nimbo' },
  {
    name: 'Velodrom',
    art: 'velodrom',
    catchup: true,
    evening: [
      programme('20:00', 'Night sprint, live from the oval'),
      programme(
        '21:30',
        'Team pursuit: the medal heats',
        'Four riders, one line, sixteen laps. Halden set the pace in the morning and Orla answered with a track record that lasted eleven minutes. Both teams go again for gold, with the home crowd under the roof and the boards still warm.',
      ),
      programme('22:15', 'Six days in Orla'),
      programme('23:30'),
    ],
  },
  {
    name: 'Hearth & Salt',
    art: 'hearth',
    evening: [
      programme('20:30', 'Tomorrow’s bread'),
      programme('21:00', 'The Long Table'),
      programme('21:45'),
    ],
  },
  {
    name: 'Ostra 24',
    art: 'ostra',
    evening: [
      programme('20:30', 'Las noticias de la noche'),
      programme('21:30', 'Mapa del tiempo'),
      programme('21:45'),
    ],
  },
  { name: 'Quince', art: 'quince', evening: [programme('20:00', 'Two hours of brass'), programme('22:00')] },
  {
    name: 'Brix Sport 2',
    art: 'brix-2',
    evening: [
      programme('20:15', 'Handball: Halden v Orla'),
      programme('22:00', 'Extra Time'),
      programme('22:30'),
    ],
  },
  // From here on, the channels test the layout, with long names and with logos that are missing, square, tall
  // or not found.
  {
    name: 'Leuchtturmwärterinnenversammlungsprotokollkanal',
    art: 'no-logo',
    catchup: true,
    evening: [
      programme('20:15', 'Nordseeküstenleuchtturmbeleuchtungsgeschichtsdokumentation'),
      programme('22:00'),
    ],
  },
  {
    name: 'Маяк Первый',
    art: 'square',
    evening: [programme('20:15', 'Где гремит гроза'), programme('22:00')],
  },
  {
    name: 'Der Sender mit dem längsten Namen zwischen Brannoch, Halvik und Tolvasund',
    art: 'tall',
    evening: [
      programme('20:15', 'Deich und Düne: hundert Jahre Wind, Watt und Wellen an der Küste von Halvik'),
      programme('22:00'),
    ],
  },
  { name: 'Funkstille', art: 'gone', catchup: true },
];

/**
 * `inventTitle` returns this type too, so that handwritten and invented titles fit in the same
 * place in `createCatalogue`. They are spread last there: a field named `id` or `extension` added
 * here would replace the computed one.
 */
export interface ShowcaseTitle {
  /**
   * A film and a series may share a picture as long as they share the title, because `nameOfArt`
   * stops at the first match and looks through the films first.
   */
  readonly art: string;
  readonly title: string;
  readonly year: number;
  /**
   * Invented ratings go from 4.0 to 8.9, so these mix with them on one scale.
   */
  readonly rating: number;
}

/**
 * Year and rating are both numbers, so the compiler doesn't notice when they are swapped.
 */
const title = (art: string, name: string, year: number, rating: number): ShowcaseTitle => ({
  art,
  title: name,
  year,
  rating,
});

/**
 * These 45 films get the ids 1,000,001 to 1,000,045 and lie in the first category of 118, where
 * invented films fill the other 73 places. The position also decides the extension: index 1 gives
 * "mkv", since 1 % 3 is 1, while 0 and 2 give "mp4". Moving an entry therefore changes its id and
 * perhaps its extension.
 */
export const showcaseFilms: readonly ShowcaseTitle[] = [
  title('last-ferry', 'The Last Ferry to Brannoch', 2018, 8.3),
  title('fox-hour', 'The Fox Hour', 2020, 7.5),
  title('quiet-tenant', 'The Quiet Tenant', 2020, 7.6),
  title('dune-choir', 'Dune Choir', 2015, 7.5),
  title('salt-cartographer', 'The Salt Cartographer', 2021, 7.8),
  title('half-a-moon', 'Half a Moon for Marta', 2019, 7.7),
  title('tomorrows-bread', 'Tomorrow’s Bread', 2013, 6.7),
  title('ferrous', 'Ferrous', 2022, 7.1),
  title('winter-for-ida', 'A Winter for Ida', 2018, 7.4),
  title('kingfisher', 'Kingfisher Blue', 2016, 7.2),
  title('umbrella-thief', 'The Umbrella Thief', 2023, 7.8),
  title('two-suns', 'Two Suns over Talva', 2024, 7.7),
  title('clockmakers-debt', 'The Clockmaker’s Debt', 2017, 7.9),
  title('static-bloom', 'Static Bloom', 2023, 6.9),
  title('otto-drives', 'Otto Drives Home', 2022, 7.9),
  title('hotel-parallax', 'Hotel Parallax', 2023, 7.1),
  title('weight-of-rain', 'The Weight of Rain', 2017, 8.2),
  title('third-violin', 'The Third Violin', 2018, 7.9),
  title('slow-train', 'Slow Train to Orla', 2016, 7.7),
  title('pelican-protocol', 'The Pelican Protocol', 2021, 6.4),
  title('rook-takes-winter', 'Rook Takes Winter', 2021, 8),
  title('nine-lanterns', 'Nine Lanterns North', 2023, 8.1),
  title('honey-weather', 'Honey Weather', 2019, 6.7),
  title('eleven-doors', 'Eleven Doors Down', 2023, 7.3),
  title('glasshouse', 'Glasshouse Summer', 2020, 6.6),
  title('understudy', 'Understudy', 2022, 7.6),
  title('diving-for-stars', 'Diving for Stars', 2020, 7.3),
  title('kilometre-zero', 'Kilometre Zero', 2019, 6.9),
  title('ledger-feathers', 'A Ledger of Feathers', 2016, 7.4),
  title('tin-sailor', 'Tin Sailor', 2012, 7.1),
  title('marrow-moss', 'Marrow & Moss', 2022, 6.8),
  title('noon', 'Noon Has No Shadow', 2015, 6.5),
  title('ursa-nine', 'Signal from Ursa Nine', 2024, 7.6),
  title('orchard-law', 'Orchard Law', 2017, 6.9),
  title('copper-static', 'Copper Static', 2024, 7.2),
  title('cat-number-nine', 'The Cat at Number Nine', 2022, 7.2),
  title('cold-quarry', 'Cold Quarry', 2019, 7.1),
  title('grandmothers-rocket', 'Grandmother’s Rocket', 2024, 7.5),
  title('linden-bridge', 'Under the Linden Bridge', 2014, 7),
  title('ember-club', 'The Ember Club', 2021, 7.4),
  title('polar-post', 'Polar Post', 2021, 7),
  title('paper-comets', 'Paper Comets', 2024, 7),
  title('glass-street', 'Small Gods of Glass Street', 2022, 8),
  title('lighthouse-kids', 'Captain Pumpernickel', 2020, 6.2),
  title('brass-thunder', 'Brass & Thunder', 2014, 6.8),
];

/**
 * "The Lamplighters" must stay first. `listEpisodes` recognises the series with handwritten
 * episodes by its index 0 and not by its name, so another series put there would get those
 * episodes.
 */
export const showcaseSeries: readonly ShowcaseTitle[] = [
  title('lamplighters', 'The Lamplighters', 2022, 8.6),
  title('saltmarsh', 'Saltmarsh', 2021, 8.1),
  title('northbound', 'Northbound', 2023, 7.8),
  title('deep-winter-desk', 'Deep Winter Desk', 2020, 7.4),
  title('halcyon-street', 'Halcyon Street', 2019, 7.9),
  title('lighthouse-kids', 'Captain Pumpernickel', 2020, 6.9),
  title('glass-street', 'Small Gods of Glass Street', 2024, 8.0),
];

/**
 * A `Title` of the catalogue carries none of these fields, so they have to be looked up
 * separately.
 */
export interface TitleDetails {
  readonly overview: string;
  readonly genres: readonly string[];
  readonly minutes: number;
  readonly scene: string;
  /**
   * The same `art`, such as `cast-4`, can appear in both titles and then means the same portrait.
   * These names begin with "cast" because `draw` in `artwork.ts` recognises portraits by that.
   * `art` may be left out, so a reader must cope with a person without a picture.
   */
  readonly cast: readonly { readonly name: string; readonly role: string; readonly art?: string }[];
}

/**
 * The keys are the `art` names of titles, not their ids. Only two titles have an entry, while the
 * type accepts any string as a key, so a reader has to expect undefined for the others.
 */
export const showcaseDetails: Readonly<Record<string, TitleDetails>> = {
  'last-ferry': {
    overview:
      'On the night the island route is closed for good, one ferry leaves harbour with eleven passengers and the lamp of a lighthouse that went dark thirty years ago. Captain Brann knows the way. The sea has changed its mind.',
    genres: ['Drama', 'Mystery'],
    minutes: 112,
    scene: 'ferry',
    cast: [
      { name: 'Ilse Marro', role: 'Captain Runa Brann', art: 'cast-1' },
      { name: 'Tomas Adeyo', role: 'The last passenger', art: 'cast-2' },
      { name: 'Greta Hollund', role: 'Harbour master', art: 'cast-3' },
      { name: 'Noor Vasquin', role: 'Wireless operator', art: 'cast-4' },
      { name: 'Pell Anders', role: 'Ship’s cook' },
    ],
  },
  lamplighters: {
    overview:
      'In a harbour city that still runs on gas, the people who light the streets are the only ones who see everything.',
    genres: ['Mystery', 'Period', 'Drama'],
    minutes: 48,
    scene: 'lamps',
    cast: [
      { name: 'Noor Vasquin', role: 'Ada Wick', art: 'cast-4' },
      { name: 'Tomas Adeyo', role: 'Osk', art: 'cast-2' },
      { name: 'Greta Hollund', role: 'The Inspector of Flames', art: 'cast-3' },
    ],
  },
};

/** The episodes of season 1 of "The Lamplighters". */
export const lamplightersEpisodes: readonly (readonly [title: string, plot: string])[] = [
  [
    'The Man Who Counted Flames',
    'Every evening Osk lights four hundred lamps. Tonight there are four hundred and one.',
  ],
  ['Low Water', 'The canal is drained for the first time in a century, and the city looks away.'],
  ['Chimney Weather', 'From the roofs, Ada sees which windows stay dark.'],
  ['The Long Stair', 'Three hundred steps, one lantern, and somebody breathing.'],
  ['A Berth for Nobody', 'A ship arrives with its papers in order and no crew.'],
  ['Thirteen O’Clock', 'The tower strikes once too often.'],
  ['Understudies', 'The theatre reopens with a cast that nobody hired.'],
  ['Snow on the Wicks', 'The last lamp, and who is left to see it.'],
];

export interface ShowcaseCategory {
  readonly name: string;
  /**
   * The number of items wanted. The category gets fewer when the catalogue runs out of items
   * before it is full.
   */
  readonly size: number;
  /**
   * Decides the language of the invented titles in the category and, for films and series, the
   * prefix: "de" gives "DE - ".
   */
  readonly language: 'en' | 'de' | 'el' | 'hi' | 'sv' | 'zh' | 'it' | 'fi' | 'ar';
}

/**
 * Without a language the category counts as English, whatever its name, and its films or series
 * get the prefix "EN - ".
 */
const category = (
  size: number,
  name: string,
  language: ShowcaseCategory['language'] = 'en',
): ShowcaseCategory => ({
  name,
  size,
  language,
});

/**
 * The order decides which items a category holds, as each begins where the one before it ends. The
 * sizes add up to 2091 channels, 216 films and 50 series. With 1000 items there are only 300
 * channels: the first two categories take 18 and 214, the third gets 68 of its 96, and the rest
 * are not made. These entries count towards `categoryCounts`, so one more here means one invented
 * category less.
 */
export const showcaseCategories = {
  live: [
    category(18, 'Living Room'),
    category(214, 'Deutschland', 'de'),
    category(96, 'Ελλάδα', 'el'),
    category(131, 'Éire and the Isles'),
    category(388, 'भारत · समाचार और फ़िल्में', 'hi'),
    category(142, 'Sverige', 'sv'),
    category(267, '中文频道', 'zh'),
    category(309, 'Sport, every arena'),
    category(74, 'Late cinema'),
    category(12, 'Harbour cams'),
    category(88, 'Music and concerts'),
    category(63, 'Kids'),
    category(9, 'Polar nights'),
    category(176, 'Italia', 'it'),
    category(104, 'Suomi', 'fi'),
  ],
  movie: [
    category(118, 'Sea, Snow and Sand'),
    category(41, 'Quiet Thrillers'),
    category(57, 'أفلام البحر', 'ar'),
  ],
  serie: [category(36, 'Evenings in Instalments'), category(14, 'Krimi aus dem Norden', 'de')],
} as const;
