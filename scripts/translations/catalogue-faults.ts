/*
 * Finds what would show wrongly in a language's texts and returns it as lines that begin with the
 * key. Each text is held against the English that it is made from: values, figures, fixed names
 * and markup have to agree, and some keys have duties of their own. The helpers return false or
 * the words of a fault, so one text can have several faults at once. Missing texts are no faults
 * here; they are listed apart.
 */
import type { WantedText } from './catalogue-texts.ts';
import { languageFaults } from './language-faults.ts';

/**
 * Takes whatever stands between the braces, so {{ name }} counts as another value than {{name}}.
 */
const PLACEHOLDER = /\{\{[^}]*\}\}/g;
/** What stands for itself in every language: marks in scripts, tags, variables, switches, commands, emoji. */
const LITERAL = new RegExp(
  [
    /\[voice:|\[\/?[a-z]+(?:-[a-z]+)*(?: [\d.]+s)?\]|(?<!\{)\{\w+\}(?!\})|<1>\?<\/1>|<[^>]*>|&\w+;|`[^`]*`/,
    /(?<!\w)--[a-z]+|(?<!\w):[a-z]{5,}|\b[A-Z]+(?:_[A-Z]+)+\b|\b\w+_\w+_\w+\b|\/dev\/\w+/,
    /xattr -cr|git clone|brew install \w+|cookies\.txt|setuptools|Hugging Face \(official\)/,
    /Account SID|Auth Token|Voice Configuration|A call comes in|Phone Numbers|Active numbers/,
    /✓|\p{Extended_Pictographic}\uFE0F?/u,
  ]
    .map(({ source }) => source)
    .join('|'),
  'gu',
);
/** Shown to people as it stands, so it is in a text on purpose only. */
export const MARKUP = /<[^>]*>|&\w+;|\*\*|\$t\(/g;

/** Names and notations that are the same in every language. */
const SAME = new Set([
  'app.name',
  'app.version',
  'calls.speaker_agent',
  'common.tauri',
  'homeUi.maintainerHalvorn',
  'homeUi.maintainerTovrik',
  'keyboard.nav_enginePickerKey',
  'keyboard.nav_workspacesKey',
  'logs.source_tauri',
  'pronunciation.type_cmu',
  'pronunciation.type_ipa',
  'repairAgent.title',
  'themeAppearance.default',
]);

/** What the code that shows a text relies on. */
const DUTIES: { keys: RegExp; form: RegExp; fault: string }[] = [
  {
    keys: /^(?:common\.open|app\.name|transcriptions\.capture|clone\.stop_recording|nav\.(?:settings|quit|open_app))$/,
    form: /^.{1,120}$/,
    fault: 'is longer than the 120 characters that a tray menu shows',
  },
  {
    keys: /^bootstrap\.(?:checking|downloading_uv|installing_deps|verifying)$/,
    form: /…$/,
    fault: 'has to end in …, which the list of steps cuts off',
  },
  { keys: /^voice_profile\.consent_statement$/, form: /Ondrelle/, fault: 'has to name Ondrelle: it is a proof' },
  { keys: /^batch\.drop_formats$/, form: /^MP4\W+MOV\W+MKV\W+WEBM$/, fault: 'has to name MP4, MOV, MKV and WEBM' },
  { keys: /^dictation\.spoken_punctuation_desc$/, form: /comma.*new line/, fault: 'has to name the English commands' },
  { keys: /^about\.self_check_failed$/, form: /\{\{message\}\}$/, fault: 'has to end in {{message}}' },
  { keys: /^app\.toast_model_unloaded$/, form: /^· /, fault: 'has to begin with "· ", as it follows a figure' },
  {
    keys: /^settings\.(?:reset|uninstall)_confirm_word$/,
    form: /^\S+$/,
    fault: 'has to be one word, which people type',
  },
];

/**
 * The distinct matches in sorted order, so that word order and repetition don't matter when two
 * texts are compared. The pattern needs the g flag, or match would return its groups too. Without
 * a match the list is empty.
 */
const tokens = (text: string, kind: RegExp) => [...new Set(text.match(kind))].toSorted();

/** Limits and sizes, without the marks that each language puts into figures. Phone numbers are examples. */
const limits = (text: string) =>
  tokens(
    text.replaceAll(/\+[\d ]+/g, '').replaceAll(/(?<=\d)[.,\s](?=\d{3}(?!\d))/g, ''),
    /\d{3,}|\d+(?:[.,]\d+)?(?=\s?(?:[MG]i?B|%|k?Hz)(?!\p{L}))|\d[\d.,]+(?=\s?m?s(?!\p{L}))/gu,
  );

/**
 * Both texts need the same set of placeholders. A form for a single number may leave the number
 * out: for "{{count}} row", the text "One row" has no values, and none are wanted once {{count}}
 * is taken away.
 */
function valueFault(text: string, english: string, isOneNumber: boolean): string | false {
  const wanted = tokens(english, PLACEHOLDER);
  const found = tokens(text, PLACEHOLDER);
  // "No lines", "one line": the words say the number.
  const number = wanted.length === 1 ? wanted[0] : '{{count}}';
  // A lone value counts as the number whatever its name. Among several only {{count}} may go, so
  // "{{count}} of {{total}}" still needs {{total}}.
  const inWords = isOneNumber && found.join() === wanted.filter((value) => value !== number).join();
  return (
    found.join() !== wanted.join() && !inWords && `has the values "${found.join(' ')}" instead of "${wanted.join(' ')}"`
  );
}

/**
 * Figures are compared without thousands marks and with a decimal point. English "2,000 files, 1.5
 * GB" asks for 2000 and 1.5, and "2.000 Dateien, 1,5 GB" has both.
 */
function lossFault(text: string, english: string): string | false {
  // Other languages have other signs for units.
  const figures = text.replaceAll(/(?<=\d)[.,\s](?=\d{3}(?!\d))/g, '').replaceAll(',', '.');
  // The text as written is searched too, because a literal with a comma in it can't be found in
  // figures, where commas have become points.
  const lost = [...tokens(english, LITERAL), ...limits(english)].filter(
    (literal) => !text.includes(literal) && !figures.includes(literal),
  );
  return lost.length > 0 && `lacks ${lost.join(' ')}, which is the same in every language`;
}

/**
 * Markup is allowed where the English holds the same mark, so <b> passes beside an English <b> and
 * <i> doesn't. How often it occurs isn't compared.
 */
function strayMarkupFault(text: string, english: string): string | false {
  const stray = tokens(text, MARKUP).filter((mark) => !english.includes(mark));
  return stray.length > 0 && `has the stray markup ${stray.join(' ')}`;
}

/** Whatever in a language's texts would show wrongly. English is checked against itself. */
export function catalogueFaults(
  language: string,
  texts: ReadonlyMap<string, string>,
  wanted: ReadonlyMap<string, WantedText>,
): string[] {
  const faults: string[] = [];
  for (const [key, text] of texts) {
    const original = wanted.get(key);
    if (!original) {
      // Without English there is nothing to compare with, so the other checks are left out for
      // this key.
      faults.push(`${key} has no English: npm run translations -- merge ${language} takes it out`);
      continue;
    }
    const { english, isOneNumber = false } = original;
    // Entries are false or the words of a fault, which get their key in front below. A line break
    // or a tab passes only if the English has a line break. The keys in SAME have to equal the
    // English exactly and skip the rules of the language.
    const found = [
      !text.trim() && 'is empty',
      text !== text.trim() && 'begins or ends with a blank',
      /[\n\t]/.test(text) && !english.includes('\n') && 'holds a line break or a tab',
      text.includes('...') && 'has three full stops instead of …',
      text !== text.normalize('NFC') && 'is not in composed letters (NFC)',
      /\{\{(?!\w+\}\})|(?<!\{\{\w+)\}\}/.test(text) && 'has a broken placeholder',
      valueFault(text, english, isOneNumber),
      lossFault(text, english),
      strayMarkupFault(text, english),
      ...DUTIES.map(({ keys, form, fault }) => keys.test(key) && !form.test(text) && fault),
      ...(SAME.has(key)
        ? [text !== english && `is "${english}" in every language`]
        : languageFaults(language, key, text, english)),
    ];
    faults.push(...found.filter((fault) => fault !== false).map((fault) => `${key} ${fault}`));
  }
  return faults;
}

/** What a language lacks shows in English. */
export const missingTexts = (texts: ReadonlyMap<string, string>, wanted: ReadonlyMap<string, WantedText>): string[] =>
  [...wanted.keys()].filter((key) => !texts.has(key));
