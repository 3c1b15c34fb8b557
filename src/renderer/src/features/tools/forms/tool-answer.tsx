/*
 * Shows a backend answer in the layout that fits its kind. The `of` tag of an answer decides
 * between raw JSON, a list of facts with foldable details, and a large line of text with small
 * figures above it. Values pass through two small formatters first, so a field without a value
 * shows a question mark. An error inside the answer is put above the card and does not replace it.
 */
import { Disclosure } from '#page/components/disclosure.tsx';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { Card, CardContent } from '#page/components/ui/card.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import type { FittedText, MediaDescription, ReadDirection } from '#shared/wire/tools.ts';

/** What the backend found, by the tool that asked for it. */
export type Answer =
  | { of: 'direction'; found: ReadDirection }
  | { of: 'rate-fit'; found: FittedText }
  | { of: 'probe'; found: MediaDescription };

/**
 * Makes one line of text from any field. Undefined and null become '?', and an object becomes
 * compact JSON, where String would give [object Object]. Zero and false are kept, as '0' and
 * 'false', and an empty string stays empty.
 */
const plain = (value: unknown): string => {
  if (value === undefined || value === null) return '?';
  return typeof value === 'object' ? JSON.stringify(value) : String(value as string | number | boolean);
};
/**
 * JSON.stringify returns undefined when it is given undefined, and '?' stands in then. Null comes
 * out as the word null here, unlike in `plain`.
 */
const indented = (value: unknown): string => JSON.stringify(value, null, 2) ?? '?';

const Json = ({ value }: { value: unknown }) => (
  <pre dir="ltr" className="font-mono text-xs leading-5 wrap-anywhere whitespace-pre-wrap">
    {indented(value)}
  </pre>
);

/**
 * The order of the pairs is the order on the page. `keyof` ties each field to the wire type, so a
 * field renamed there stops compiling here.
 */
const DIRECTION: readonly [field: keyof ReadDirection, label: PlainKey][] = [
  ['method', 'tools.method'],
  ['instruct_prompt', 'tools.tts_instruct'],
  ['translate_hint', 'tools.translate_hint'],
  ['rate_bias', 'tools.rate_bias'],
];
/**
 * Only the small figures are listed; `text` is left out because FittedLine gives it a place of its
 * own.
 */
const FIGURES: readonly [field: keyof FittedText, label: PlainKey][] = [
  ['method', 'tools.method'],
  ['ratio', 'tools.ratio'],
  ['attempts', 'tools.attempts'],
];

function Direction({ found }: { found: ReadDirection }) {
  const { t } = useTranslation();
  return (
    <>
      <dl className="grid grid-cols-[minmax(0,1fr)] gap-x-6 gap-y-2 @md:grid-cols-[auto_minmax(0,1fr)]">
        {DIRECTION.map(([field, label]) => (
          <div key={field} className="contents">
            <dt className="text-muted-foreground">{t(label)}</dt>
            <dd dir="auto" className="text-page-start wrap-anywhere whitespace-pre-wrap">
              {plain(found[field])}
            </dd>
          </div>
        ))}
      </dl>
      <div className="grid gap-1">
        <Disclosure label={t('tools.tokens')} className="ps-5">
          <Json value={found.tokens} />
        </Disclosure>
        <Disclosure label={t('tools.taxonomy')} className="ps-5">
          <Json value={found.taxonomy} />
        </Disclosure>
      </div>
    </>
  );
}

/** The line is what somebody came for; how it was found stands small above it. */
function FittedLine({ found }: { found: FittedText }) {
  const { t } = useTranslation();
  return (
    <dl className="grid grid-cols-[minmax(0,1fr)] gap-3">
      <div className="flex flex-wrap gap-x-5 gap-y-1 text-xs text-muted-foreground">
        {FIGURES.map(([field, label]) => (
          <div key={field} className="flex gap-1">
            <dt>{t(label)}</dt>
            <dd className="text-foreground tabular-nums">{plain(found[field])}</dd>
          </div>
        ))}
      </div>
      <div>
        <dt className="sr-only">{t('tools.result')}</dt>
        <dd dir="auto" className="text-page-start text-lg wrap-anywhere whitespace-pre-wrap">
          {plain(found.text)}
        </dd>
      </div>
    </dl>
  );
}

/** What the backend answered. It may report a failure beside the rest. */
export function ToolAnswer({ answer: { of, found } }: { answer: Answer }) {
  // TypeScript still narrows `found` by a comparison of `of`, although both were taken apart in
  // the parameter. That holds only while neither is reassigned.
  const { t } = useTranslation();
  // This can be read before the kind is known, because all three answer types carry the field.
  const { error } = found;
  return (
    <section aria-label={t('tools.result')} aria-live="polite" className="grid grid-cols-[minmax(0,1fr)] gap-3">
      {Boolean(error) && <PipelineFailure fallback={describeError(error)} />}
      <Card>
        <CardContent className="@container grid grid-cols-[minmax(0,1fr)] gap-4">
          {of === 'probe' && <Json value={found} />}
          {of === 'direction' && <Direction found={found} />}
          {of === 'rate-fit' && <FittedLine found={found} />}
        </CardContent>
      </Card>
    </section>
  );
}
