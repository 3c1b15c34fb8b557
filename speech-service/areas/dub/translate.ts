import { requireReadyTranslator } from '../../engines/translators.ts';
import { list, optional, text } from '../../http/fields.ts';
import { jsonRoute } from '../../http/route.ts';
import { Refusal } from '../../refusal.ts';
import { isRecord } from '#shared/utils/parse-record.ts';
import { translateLines } from '../../translation/translate-lines.ts';

interface Segment {
  id: string;
  text: string;
}

const isSegment = (value: unknown): value is Segment =>
  isRecord(value) && typeof value['id'] === 'string' && typeof value['text'] === 'string';

export const translate = [
  jsonRoute(
    'POST /dub/translate',
    'Put texts into another language',
    { segments: list, source_lang: optional(text), target_lang: text, provider: optional(text) },
    async (call, { segments, source_lang: source, target_lang: target, provider }) => {
      const { service } = call;
      if (!segments.every(isSegment)) throw new Refusal(422, 'Each segment needs an id and a text');
      if (!source) {
        const code = 'source_language_required';
        throw new Refusal(422, { code }, { code });
      }
      const { category, display_name } = requireReadyTranslator(
        service,
        provider ?? service.preferences.choices.translator ?? 'argos',
      );
      if (category !== 'offline') throw new Refusal(409, `${display_name} cannot translate for this service`);
      const texts = segments.map((segment) => segment.text);
      const translated = await service.activity.during('translate', () => translateLines(call, texts, source, target));
      return { translated: segments.map(({ id }, index) => ({ id, text: translated[index] })) };
    },
  ),
];
