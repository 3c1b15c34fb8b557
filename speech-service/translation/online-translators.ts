import * as v from 'valibot';
import type { Environment } from '../outside/environment.ts';
import type { Asking } from '../outside/http-client.ts';

interface Request {
  path: string;
  headers: NonNullable<Asking['headers']>;
  body: unknown;
}

/** A service on the web that translates, and how it is asked. */
export interface OnlineTranslator {
  /** What it calls languages, where that isn't their code alone. Regions that aren't here are strange to it. */
  names: Readonly<Record<string, string>>;
  /** What it takes in one request. */
  most: { texts: number; letters: number };
  address: (environment: Environment) => string;
  request: (environment: Environment, texts: readonly string[], source: string, target: string) => Request;
  answer: v.GenericSchema<unknown, string[]>;
}

/** Keys of free accounts end so, and are known at another address. */
const FREE_KEY = /:fx$/;

const deepl: OnlineTranslator = {
  names: {
    en: 'EN-US',
    'en-US': 'EN-US',
    'en-GB': 'EN-GB',
    pt: 'PT-BR',
    'pt-BR': 'PT-BR',
    'pt-PT': 'PT-PT',
    'zh-Hant': 'ZH-HANT',
    'zh-TW': 'ZH-HANT',
    no: 'NB',
  },
  most: { texts: 50, letters: 30_000 },
  address: (environment) => {
    const isFree = FREE_KEY.test(environment.get('DEEPL_API_KEY') ?? '');
    return environment.get('DEEPL_BASE_URL') ?? `https://api${isFree ? '-free' : ''}.deepl.com`;
  },
  request: (environment, text, source, target) => ({
    path: '/v2/translate',
    headers: { authorization: `DeepL-Auth-Key ${environment.get('DEEPL_API_KEY')}` },
    // Regions are told apart only in what it writes.
    body: { text, source_lang: source.split('-', 1)[0]!.toUpperCase(), target_lang: target.toUpperCase() },
  }),
  answer: v.pipe(
    v.object({ translations: v.array(v.object({ text: v.string() })) }),
    v.transform(({ translations }) => translations.map(({ text }) => text)),
  ),
};

const microsoft: OnlineTranslator = {
  names: {
    'pt-BR': 'pt',
    'pt-PT': 'pt-pt',
    'fr-CA': 'fr-ca',
    zh: 'zh-Hans',
    'zh-Hant': 'zh-Hant',
    'zh-TW': 'zh-Hant',
    no: 'nb',
  },
  most: { texts: 1000, letters: 40_000 },
  address: (environment) => environment.get('MICROSOFT_BASE_URL') ?? 'https://api.cognitive.microsofttranslator.com',
  request: (environment, texts, from, to) => ({
    path: `/translate?${new URLSearchParams({ 'api-version': '3.0', from, to }).toString()}`,
    headers: {
      'ocp-apim-subscription-key': environment.get('MICROSOFT_API_KEY') ?? '',
      'ocp-apim-subscription-region': environment.get('MICROSOFT_REGION') ?? '',
    },
    body: texts.map((text) => ({ Text: text })),
  }),
  answer: v.array(
    v.pipe(
      v.object({ translations: v.looseTuple([v.object({ text: v.string() })]) }),
      v.transform(({ translations }) => translations[0].text),
    ),
  ),
};

const google: OnlineTranslator = {
  names: { 'pt-BR': 'pt', 'pt-PT': 'pt-PT', 'fr-CA': 'fr-CA', zh: 'zh-CN', 'zh-Hant': 'zh-TW', 'zh-TW': 'zh-TW' },
  most: { texts: 128, letters: 20_000 },
  address: (environment) => environment.get('GOOGLE_TRANSLATE_BASE_URL') ?? 'https://translation.googleapis.com',
  request: (environment, q, source, target) => ({
    path: '/language/translate/v2',
    // As a part of the address it would lie in every log on the way.
    headers: { 'x-goog-api-key': environment.get('GOOGLE_TRANSLATE_API_KEY') ?? '' },
    body: { q, source, target, format: 'text' },
  }),
  answer: v.pipe(
    v.object({ data: v.object({ translations: v.array(v.object({ translatedText: v.string() })) }) }),
    v.transform(({ data }) => data.translations.map(({ translatedText }) => translatedText)),
  ),
};

export const onlineTranslators: Readonly<Record<string, OnlineTranslator>> = { deepl, microsoft, google };
