/*
 * Makes up titles, channel names and people from fixed word lists, with a seed in place of chance.
 * Each function mixes its seed with a different small number for each choice and lets pick take an
 * entry from a list; nothing is kept between calls. Titles start as patterns, whose placeholders
 * are then filled from the lists of the same language. The table of languages also yields the
 * Language type and the list of codes, so a new entry there extends both.
 */
import { mix, pick } from './pick.ts';

/**
 * Names go into the patterns as they stand, without inflection, so each title has to read well
 * with every place and person of its language.
 */
interface Words {
  readonly places: readonly string[];
  readonly people: readonly string[];
  /** Titles of films, series and programmes; {p} stands for a place, {n} for a person. */
  readonly titles: readonly string[];
  readonly channels: readonly string[];
}

// All these names begin with a consonant, because the French "de" becomes "d'" before a vowel.
const latinPlaces =
  'Brannoch Talva Morvane Halvik Tolvasund Quillon Marrowby Velmund Dorsane Petravon Nimbury Korvath Salvenne Tarn-Isel Runehall Belmarsk Fenwarrow Gildermoor Lorvik Pellastra Skarnholm Varnelle Wexmere Zolvany'.split(
    ' ',
  );
/**
 * Unlike the places, these may begin with a vowel, as "Ilse" and "Ada" do: the French titles put
 * {n} first and not after "de".
 */
const latinPeople =
  'Runa Ilse Tomas Greta Noor Osk Ada Pell Marta Otto Ida Wilma Bram Jorun Casimir Lavinia Emeric Tove Sunniva Balthazar Mirela Henrik Philippa Dagny'.split(
    ' ',
  );

/**
 * The languages in Latin script share two lists of names; el, ar, zh and hi have names in their
 * own script. "as const" keeps the keys as literal types, and "satisfies" checks each entry
 * against Words without widening the keys to string, which Language depends on.
 */
const languages = {
  en: {
    places: latinPlaces,
    people: latinPeople,
    titles: [
      'Letters to {n} of {p}',
      'A Winter in {p}',
      'The Lighthouse at {p}',
      '{n} and the Tide at {p}',
      'Last Train to {p}',
      'What {n} Heard in {p}',
      'The Night Shift of {p}',
      '{n} Keeps the Bees of {p}',
      'Forty Steps below {p}',
      'The Unlikely and Mostly True Account of How {n} Borrowed a Bridge from the People of {p}',
    ],
    channels: ['News', 'Sport', 'Kids', 'Nature', 'Stories', 'Music', 'Travel', 'Kitchen'],
  },
  de: {
    places: latinPlaces,
    people: latinPeople,
    titles: [
      'Der Leuchtturm von {p}',
      'Nachtzug nach {p}',
      '{n} und das Meer bei {p}',
      'Ein Sommer in {p}',
      'Die Uhrmacherin von {p}',
      'Kein Licht über {p}',
      '{n} kehrt zurück nach {p}',
      'Die Leuchtturmwärterinnenversammlungsprotokolle von {p}',
    ],
    channels: ['Nachrichten', 'Sport', 'Kinder', 'Wissen', 'Heimat', 'Musik', 'Küche', 'Natur'],
  },
  fr: {
    places: latinPlaces,
    people: latinPeople,
    titles: [
      'Le phare de {p}',
      'Un hiver à {p}',
      '{n} et la mer à {p}',
      'Le dernier train pour {p}',
      'La nuit étoilée de {p}',
      '{n} ne dort plus à {p}',
      'Où est passée la clé de {p} ?',
    ],
    channels: ['Infos', 'Sport', 'Jeunesse', 'Découverte', 'Musique', 'Région', 'Théâtre'],
  },
  es: {
    places: latinPlaces,
    people: latinPeople,
    titles: [
      'El faro de {p}',
      'Un verano en {p}',
      '{n} y el mar de {p}',
      'El último tren a {p}',
      '¿Quién apagó las luces de {p}?',
      '{n} vuelve a {p}',
      'La señora del jardín de {p}',
    ],
    channels: ['Noticias', 'Deportes', 'Niños', 'Naturaleza', 'Música', 'Cocina'],
  },
  it: {
    places: latinPlaces,
    people: latinPeople,
    titles: [
      'Il faro di {p}',
      'Una notte a {p}',
      '{n} e il mare di {p}',
      'L’ultimo treno per {p}',
      '{n} torna a {p}',
      'La città più piccola: {p}',
    ],
    channels: ['Notizie', 'Sport', 'Bambini', 'Natura', 'Musica', 'Cucina'],
  },
  sv: {
    places: latinPlaces,
    people: latinPeople,
    titles: [
      'Fyren i {p}',
      'En sommar i {p}',
      '{n} och havet vid {p}',
      'Sista tåget till {p}',
      '{n} kommer hem till {p}',
    ],
    channels: ['Nyheter', 'Sport', 'Barn', 'Natur', 'Musik', 'Skärgård'],
  },
  fi: {
    places: latinPlaces,
    people: latinPeople,
    titles: ['{p}: viimeinen kesä', '{n} ja meri – {p}', '{p}, yöjuna pohjoiseen', '{n} palaa kotiin: {p}'],
    channels: ['Uutiset', 'Urheilu', 'Lapset', 'Luonto', 'Musiikki', 'Järvi'],
  },
  el: {
    places: ['Μπράνοχ', 'Όρλα', 'Τάλβα', 'Ίζεν', 'Μάρο', 'Βέλμουντ', 'Ντορσάν'],
    people: ['Ρούνα', 'Ίλζε', 'Γκρέτα', 'Άντα', 'Μάρτα', 'Σοφία', 'Λύδια'],
    titles: [
      '{n} και η θάλασσα: {p}',
      '{p}: ο τελευταίος χειμώνας',
      '{n}: το ταξίδι της επιστροφής',
      'Νύχτες στο λιμάνι: {p}',
    ],
    channels: ['Νέα', 'Αθλητικά', 'Παιδικά', 'Φύση', 'Μουσική'],
  },
  ar: {
    places: ['برنوخ', 'أورلا', 'تلفا', 'إيسن', 'مارو', 'فلموند', 'دورسان'],
    people: ['رونا', 'إيلسه', 'توماس', 'غريتا', 'نور', 'مرتا', 'سلمى'],
    titles: [
      'منارة {p}',
      'رسائل إلى {n} في {p}',
      'ليلة طويلة في {p}',
      '{n} والبحر',
      'آخر قطار إلى {p}',
      'عودة {n} إلى {p}',
    ],
    channels: ['الأخبار', 'الرياضة', 'الأطفال', 'الطبيعة', 'الموسيقى'],
  },
  zh: {
    places: ['布兰诺', '奥拉', '塔尔瓦', '北岸', '伊森', '马罗', '维尔蒙'],
    people: ['如娜', '伊尔莎', '葛蕾塔', '诺尔', '艾达', '玛塔', '奥斯克'],
    titles: ['{p}的灯塔', '写给{n}的信', '{p}之夜', '{n}与海', '开往{p}的末班车', '{n}回到{p}'],
    channels: ['新闻', '体育', '少儿', '自然', '音乐'],
  },
  hi: {
    places: ['ब्रैनोक', 'ओर्ला', 'तलवा', 'इसेन', 'मारो', 'वेलमुंड'],
    people: ['रूना', 'इल्से', 'ग्रेटा', 'नूर', 'आडा', 'मार्ता'],
    titles: ['{p} की रात', '{n} और समुद्र', '{p} का दीपस्तंभ', '{p} की आख़िरी ट्रेन', '{n} की वापसी: {p}'],
    channels: ['समाचार', 'खेल', 'बच्चे', 'प्रकृति', 'संगीत'],
  },
} as const satisfies Record<string, Words>;

export type Language = keyof typeof languages;
/**
 * Object.keys is typed as string[], so the cast restores the narrower type. It holds because the
 * table is a literal without other keys.
 */
export const languageCodes = Object.keys(languages) as Language[];

/**
 * One seed settles the pattern, the place and the person, each through its own key. The pattern "A
 * Winter in {p}" with the place "Talva" becomes "A Winter in Talva"; it has no {n}, so the person
 * is picked but not used. Each replace changes the first match only, so a pattern may hold each
 * placeholder once.
 */
export function makeTitle(language: Language, seed: number): string {
  const words: Words = languages[language];
  return pick(words.titles, mix(seed, 1))
    .replace('{p}', pick(words.places, mix(seed, 2)))
    .replace('{n}', pick(words.people, mix(seed, 3)));
}

/**
 * Each ending brings its own space, because it is appended directly. Repeats act as weights: " HD"
 * stands here twice and " 4K" once.
 */
const channelEndings = ['', '', '', ' HD', ' HD', ' FHD', ' 4K', ' +1', ' 2', ' 3'];

/**
 * Joins a place, a kind of channel and an ending, for example "Talva", "Sport" and " HD" to "Talva
 * Sport HD".
 */
export function makeChannelName(language: Language, seed: number): string {
  const words: Words = languages[language];
  const name = `${pick(words.places, mix(seed, 1))} ${pick(words.channels, mix(seed, 2))}`;
  return name + pick(channelEndings, mix(seed, 3));
}

/**
 * Takes no language, so the result is in Latin script everywhere. A place serves as the surname,
 * as in "Runa Talva".
 */
export function makePerson(seed: number): string {
  return `${pick(latinPeople, mix(seed, 1))} ${pick(latinPlaces, mix(seed, 2))}`;
}
