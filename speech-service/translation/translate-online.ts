/*
 * Puts texts into another language by way of a web service and gives them back in their old order.
 * The entry found by `id` supplies the address, the form of a request, the limits of a portion and
 * the shape of an answer. Texts with words go out in portions, one request after the other, and
 * each translation is filed under the place of its text. A failure in any portion throws, and what
 * earlier portions brought is dropped.
 */
import { readAs } from '#shared/utils/stored.ts';
import type { Environment } from '../outside/environment.ts';
import { askJson, ProxyFailure } from '../outside/http-client.ts';
import { isAllowed } from '../outside/providers.ts';
import { faultOf } from '../outside/server-answer.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';
import { type OnlineTranslator, onlineTranslators } from './online-translators.ts';
import { type Translated, unknownLanguages } from './translate-lines.ts';

/**
 * Counts for each request anew, so many portions together may take longer.
 */
const PATIENCE_MS = 60_000;

interface Wish {
  /** The service, by its id and by the name that people know. */
  id: string;
  name: string;
  source: string;
  /** Its region counts where the service knows several. */
  target: string;
}

/** Has a service on the web put texts into another language. */
export async function translateOnline(
  environment: Environment,
  texts: readonly string[],
  { id, name, source, target }: Wish,
  signal: AbortSignal,
): Promise<Translated> {
  const translator = onlineTranslators[id]!;
  const [from, to] = [wordFor(translator, source), wordFor(translator, target)];
  const base = translator.address(environment).trim().replace(/\/+$/, '');
  // Stands before the first request: a refused address gets neither texts nor headers.
  if (!isAllowed({ base_url: base }))
    throw new Refusal(
      409,
      say('The address of {{name}} must begin with https://. Change it under Settings → Credentials', { name }),
    );

  const done = new Map<number, string>();
  for (const places of inPortions(texts, translator.most)) {
    const wanted = places.map((at) => texts[at]!);
    const { path, headers, body } = translator.request(environment, wanted, from.word, to.word);
    const { status, value, text } = await askJson(base + path, {
      method: 'POST',
      headers: { ...headers, 'content-type': 'application/json' },
      body: JSON.stringify(body),
      proxyFor: environment.proxyFor,
      silenceMs: PATIENCE_MS,
      signal,
    }).catch((error: unknown) => {
      // An abort by the caller keeps its own reason and isn't told as a lost connection.
      signal.throwIfAborted();
      const reason = error instanceof ProxyFailure ? error.message : say('Check the connection to the internet');
      throw new Refusal(502, say('{{name}} cannot be reached. {{reason}}', { name, reason }), {}, { cause: error });
    });
    if (faultOf(status)) throw refusalOf(name, status, text, [source, target]);
    const translated = readAs(translator.answer, value);
    // Translations belong to their texts by position alone, so one too few or too many would shift
    // the others.
    if (translated?.length !== places.length)
      throw new Refusal(502, say('{{name}} did not answer as it should. Try again', { name }));
    for (const [i, at] of places.entries()) done.set(at, translated[i]!);
  }
  // Blank texts were never sent and come back as they were.
  return { texts: texts.map((text, at) => done.get(at) ?? text), region: to.region };
}

function wordFor({ names }: OnlineTranslator, code: string) {
  // The pattern comes first because `getCanonicalLocales` throws on malformed codes; those stay as
  // they are.
  const [whole = code] = /^[a-z]{2,3}(-[a-z\d]+)*$/i.test(code) ? Intl.getCanonicalLocales(code) : [];
  const [language = whole, region] = whole.split('-');
  const named = names[whole];
  // "pt-br" becomes "pt-BR". If the service has a name for that, the region is "BR"; otherwise the
  // word falls back to that for "pt", and no region is claimed.
  return { word: named ?? names[language] ?? language, region: named ? region : undefined };
}

/** The places of texts that have words, as many at once as the service takes. */
function inPortions(texts: readonly string[], most: OnlineTranslator['most']): number[][] {
  const portions: number[][] = [];
  // Makes the first text with words open a portion, before `at(-1)` is read from an empty list.
  let letters = Infinity;
  for (const [at, text] of texts.entries()) {
    if (!text.trim()) continue;
    letters += text.length;
    // With at most 10 letters, lengths 4, 5 and 3 give the portions 4 + 5 and 3. A text of 12
    // isn't cut but goes alone.
    if (letters > most.letters || portions.at(-1)!.length >= most.texts) {
      portions.push([]);
      letters = text.length;
    }
    portions.at(-1)!.push(at);
  }
  return portions;
}

/** Some say no more than "400" of a wrong key, an unknown language and a used-up account. */
function refusalOf(name: string, status: number, text: string, languages: readonly string[]): Refusal {
  const refusal = (own: number, told: string) => new Refusal(own, told, {}, { cause: { status } });
  // The order counts: a 403 that speaks of a quota is told as a used-up account, not as a wrong
  // key.
  if (status === 429 || status === 456 || /quota|limit exceeded/i.test(text))
    return refusal(409, say('{{name}} takes no more texts now: the limit of your account is reached', { name }));
  if (status === 401 || status === 403 || /api key/i.test(text))
    return refusal(409, say('{{name}} does not accept its key. Enter it again under Settings → Credentials', { name }));
  if (status === 400 && /lang|invalid value/i.test(text)) return unknownLanguages(name, languages);
  return refusal(502, say('{{name}} could not translate this (status {{status}}). Try again later', { name, status }));
}
