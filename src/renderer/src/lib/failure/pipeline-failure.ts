import { scrubText } from '#shared/utils/scrub.ts';
import { tr } from '#page/i18n/index.ts';
import { GATEWAY_STATUSES } from '../api/error-from-response.ts';
import { webLink } from '../web-link.ts';
import { FAILURE_CATALOG, failureTopicOf, isFailureTopic, type FailureTopic } from './catalogue.ts';
import { classifyFailure, looksLikeHtml } from './causes.ts';
import { urlFor } from './docs-links.ts';
import type { PublicFailure } from './public-failure.ts';

export interface FailureSource {
  failure?: PublicFailure | null | undefined;
  /** The plain text of the failure. */
  fallback: string;
  /** A class that the caller already knows. */
  topic?: string | null | undefined;
}

export interface FailureView {
  title: string;
  topic: FailureTopic | undefined;
  fixes: string[];
  hint: string | undefined;
  /** The original message, where the title is another. */
  details: string | undefined;
  docsUrl: string | undefined;
  /** To copy into a report: it holds no secrets. */
  diagnostic: string | undefined;
}

const LONGEST_TITLE = 180;

/** A long text stands as its first words, with all of it to copy. */
function compact(text: string): PublicFailure | undefined {
  const summary = (text.split(/\r?\n|\s(?=See Settings\b|Underlying error:)/)[0] ?? '').trim();
  if (text.length <= LONGEST_TITLE && summary === text.trim()) return undefined;
  return { reason: summary || tr('common.error'), diagnostic: text };
}

/** The page's own advice names a status, which must not be read as the cause. */
const isProxyAdvice = (text: string) =>
  [...GATEWAY_STATUSES].some((status) => text === tr('tts_errors.proxy_gateway_error', { status }));

const wordsOf = (text: string) =>
  looksLikeHtml(text)
    ? text
        .replace(/<[^>]*>/g, ' ')
        .replace(/\s+/g, ' ')
        .trim()
    : text;

function docsAddress(failure: PublicFailure, topic: FailureTopic | undefined): string | undefined {
  const own = webLink(failure.docsUrl);
  if (own && !own.startsWith('mailto:')) return own;
  return urlFor(topic || failure.docsTopic || failure.errorClass) ?? undefined;
}

/** Makes one readable failure of whatever an operation holds: a record, a known class, or only a text. */
export function describeFailure({ failure: given, fallback, topic: known }: FailureSource): FailureView {
  const failure = given ?? compact(fallback);
  const topic = failureTopicOf(given) ?? (isFailureTopic(known) ? known : undefined) ?? failureTopicOf(fallback);
  const raw = failure?.reason || fallback;
  const explained = topic || failure?.hint || failure?.docsTopic || failure?.docsUrl || isProxyAdvice(raw);
  const cause = explained ? undefined : classifyFailure(raw, failure?.diagnostic, failure?.errorClass);
  const title = topic ? tr(FAILURE_CATALOG[topic].messageKey) : cause ? tr(`failureCause.${cause}.title`) : raw;
  return {
    title,
    topic,
    fixes: cause ? [tr(`failureCause.${cause}.fix1`), tr(`failureCause.${cause}.fix2`)] : [],
    hint: (!topic && failure?.hint) || undefined,
    details: (topic || cause) && raw !== title ? wordsOf(raw) : undefined,
    docsUrl: failure && docsAddress(failure, topic),
    diagnostic: scrubText(failure?.diagnostic) || undefined,
  };
}
