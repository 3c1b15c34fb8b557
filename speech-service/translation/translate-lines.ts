import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Call } from '../http/route.ts';
import { runProgram } from '../media/run.ts';
import { findProgram } from '../media/tools.ts';
import { Refusal } from '../refusal.ts';
import { languageInUse, say, sayList } from '../texts.ts';
import { findWay, listReach, readDirections } from './directions.ts';

const PROGRAM = 'apertium';
/** Where the system's own locale isn't installed, the program takes texts for plain ASCII and loses lines. */
const env = { LC_ALL: 'C.UTF-8' };
const LONGEST_S = 120;
const PACKAGES = 'apertium-eng-spa apertium-fr-es apertium-es-pt apertium-spa-ita';

/** What is missing before anything can be translated on this computer. */
export const translationGap = (): string | undefined =>
  findProgram(PROGRAM)
    ? undefined
    : say('Translating here needs the program {{program}}. On Debian and Ubuntu, install it with: {{command}}', {
        program: PROGRAM,
        command: `sudo apt-get install ${PACKAGES}`,
      });

export const howToGetLanguages = (): string =>
  say('Languages come with packages of your system. On Debian and Ubuntu, look for them with: {{command}}', {
    command: 'apt-cache search apertium',
  });

/** Languages that have no code come by their names. Models read English. */
export function languageName(code: string, reader = 'en'): string {
  try {
    return new Intl.DisplayNames(reader, { type: 'language' }).of(code) ?? code;
  } catch {
    return code;
  }
}

/** The same for people. */
export const sayLanguage = (code: string): string => languageName(code, languageInUse());

export function unknownLanguages(translator: string, codes: readonly string[]): Refusal {
  const languages = codes.map(sayLanguage);
  return new Refusal(
    422,
    say('{{translator}} does not know {{languages}}', { translator, languages: sayList(languages) }),
    {
      code: 'unsupported_translation_language',
      translator,
      languages,
    },
  );
}

/** What the translator has told last. */
let listed: { program: string; at: number; directions: ReturnType<typeof readDirections> } | undefined;

/** `age`: how many milliseconds old the answer may be. */
async function listDirections(program: string, signal: AbortSignal, age = 0) {
  if (listed?.program === program && performance.now() - listed.at < age) return listed.directions;
  const { output } = await runProgram(program, ['-l'], { signal, env });
  const directions = readDirections(output);
  listed = { program, at: performance.now(), directions };
  return directions;
}

/** So long a description of the translators holds: a page asks for several at once. */
const DESCRIBED_MS = 2000;

/** By language, into which others it can be translated on this computer. */
export async function translationReach(signal: AbortSignal): Promise<Record<string, string[]>> {
  const program = findProgram(PROGRAM);
  return program ? listReach(await listDirections(program, signal, DESCRIBED_MS)) : {};
}

export type HasWay = (source: string, target: string) => boolean;

/**
 * Tells whether there is a way from one language into another, as the translator is now. Asking it takes a moment: who
 * asks again and again can do with an answer that is up to `age` milliseconds old.
 */
export async function knownWays(signal: AbortSignal, age = 0): Promise<HasWay> {
  const program = findProgram(PROGRAM);
  const directions = program ? await listDirections(program, signal, age) : [];
  return (source, target) => findWay(directions, source, target) !== undefined;
}

export interface Translated {
  /** Each text for itself, in the same order. */
  texts: string[];
  /** The variant of the language that it has become, where there are several. */
  region: string | undefined;
}

/** Languages are codes; that of the target may name its region. */
export async function translateLines(
  { signal, folder }: Pick<Call, 'signal' | 'folder'>,
  texts: readonly string[],
  source: string,
  target: string,
): Promise<Translated> {
  const program = findProgram(PROGRAM);
  if (!program) throw new Refusal(409, translationGap());
  const directions = await listDirections(program, signal);
  const way = findWay(directions, source, target);
  if (!way) {
    const known = (code: string) => directions.some(({ from }) => from === code.split('-', 1)[0]);
    const strange = [source, target].filter((code) => !known(code));
    throw unknownLanguages(say('This translator'), strange.length > 0 ? strange : [target]);
  }

  // All at once: starting the program takes longer than its work. Only a blank line ends a sentence for certain.
  const lines = texts.map((text) => text.split(/\r?\n/));
  let sentences = lines.flat().filter((line) => line.trim());
  const region = way.at(-1)?.region;
  if (sentences.length === 0) return { texts: [...texts], region };
  const from = join(await folder(), 'source.txt');
  const to = join(await folder(), 'target.txt');
  for (const { mode } of way) {
    await writeFile(from, `${sentences.join('\n\n')}\n`);
    await runProgram(program, ['-u', mode, from, to], { signal, env, seconds: LONGEST_S });
    const translated = (await readFile(to, 'utf8')).split('\n\n');
    if (translated.length !== sentences.length) throw new Error(say('The translator has lost a line'));
    // Where a word has no place in the other language, its blanks stay behind.
    sentences = translated.map((sentence) => sentence.trim().replaceAll(/ {2,}/g, ' '));
  }
  const next = sentences.values();
  return { texts: lines.map((own) => own.map((line) => (line.trim() ? next.next().value : line)).join('\n')), region };
}
