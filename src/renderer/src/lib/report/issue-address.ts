import { describeError } from '../api/api-error.ts';
import { contactLinks } from '../contact-links.ts';
import { REDACTED, scrubText } from '#shared/utils/scrub.ts';
import { cutEnd, TRUNCATED } from './excerpt.ts';
import { publicScrubber } from './public-text.ts';

const UNTITLED = '[Bug] ';
const TITLE_CHARS = 80;
const MAX_MSG_CHARS = 1200;
const MAX_STACK_CHARS = 1800;
/** Longer addresses are refused by the tracker or by the browser. */
const MAX_ENCODED_BODY = 7000;

const encode = (text: string) => encodeURIComponent(text.toWellFormed());

/** The text, or as much of its beginning as has room once it is encoded. */
export function fitEncoded(text: string, maxEncoded: number): string {
  if (encode(text).length <= maxEncoded) return text;
  let [low, high] = [0, text.length];
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (encode(text.slice(0, middle)).length <= maxEncoded) low = middle;
    else high = middle - 1;
  }
  return `${text.slice(0, low)}\n${TRUNCATED}`;
}

/** Lines word for word. What they hold can't end the block. */
export const verbatim = (...lines: readonly string[]): string[] => [
  '```',
  ...lines.map((line) => line.replaceAll('```', "'''")),
  '```',
  '',
];

interface ErrorParts {
  stack?: unknown;
  errorClass?: unknown;
  payload?: { error_type?: unknown; error_class?: unknown; docs_topic?: unknown; detail?: unknown } | null;
}

const firstText = (...values: unknown[]): string =>
  values.find((value): value is string => typeof value === 'string' && value !== '') ?? '';

export const messageOf = (error: unknown): string => (error ? describeError(error) : '');

function errorSection(error: unknown, clean: (text: string) => string): string[] {
  const { stack, errorClass, payload } = Object(error) as ErrorParts;
  const message = cutEnd(clean(messageOf(error)), MAX_MSG_CHARS);
  const trace = cutEnd(clean(firstText(stack)), MAX_STACK_CHARS);
  const kind = clean(firstText(errorClass, payload?.error_type, payload?.error_class));
  const detail = payload?.detail as { docs_topic?: unknown } | null | undefined;
  const topic = clean(firstText(payload?.docs_topic, detail?.docs_topic));
  const told = [
    message,
    kind && `Backend error class: ${kind}`,
    topic && `Backend failure topic: ${topic}`,
    trace === message ? '' : trace,
  ].filter(Boolean);
  return told.length > 0 ? ['## Error', '', ...verbatim(...told)] : [];
}

export interface BugReport {
  title?: string;
  labels?: string;
  /** What is known of a failed installation. */
  factsSection?: readonly string[];
  error?: unknown;
  /** The environment. */
  ctx?: string;
  reachabilitySection?: readonly string[];
  diagnosticSection?: readonly string[];
  crashSection?: readonly string[];
  /** The last steps. */
  breadcrumbs?: string;
  /** Takes out what nobody else may read. */
  clean?: (text: string) => string;
}

/** The tracker's page for a new issue, filled in; null while there is no tracker. What has no room at the end is cut. */
export function composeBugReportUrl({
  title = UNTITLED,
  labels = 'bug',
  factsSection = [],
  error,
  ctx = '',
  reachabilitySection = [],
  diagnosticSection = [],
  crashSection = [],
  breadcrumbs = '',
  clean = scrubText,
}: BugReport): string | null {
  const { issues } = contactLinks();
  if (!issues) return null;
  const heading = title === UNTITLED ? UNTITLED + clean(messageOf(error)).slice(0, TITLE_CHARS) : title;
  const steps = clean(breadcrumbs);
  const body = [
    '<!-- Click Submit at the bottom of this page to file the issue.',
    '     Review the auto-captured environment info below and add anything',
    '     about what you were doing when the bug happened. -->',
    '',
    '## Describe the bug',
    '',
    '<!-- e.g. "Synthesize failed in Design mode after picking Narrator personality" -->',
    '',
    ...factsSection,
    ...errorSection(error, clean),
    '## Environment',
    '',
    ctx,
    '',
    ...reachabilitySection,
    ...diagnosticSection,
    ...crashSection,
    ...(steps ? ['## Recent actions', '', ...verbatim(steps)] : []),
    '## What I was doing',
    '',
    '<!-- step-by-step would help us reproduce -->',
    '',
  ].join('\n');
  const text = fitEncoded(clean(body), MAX_ENCODED_BODY);
  return `${issues}/new?title=${encode(clean(heading))}&labels=${encode(labels)}&body=${encode(text)}`;
}

/** Whether others have met the same: a search by the longer words of the message. */
export function buildIssueSearchUrl(error: unknown): string | null {
  const { issues } = contactLinks();
  const message = messageOf(error);
  const words = publicScrubber(message)(message)
    .replaceAll(REDACTED, ' ')
    .replace(/[^a-z\s]/gi, ' ')
    .split(/\s+/)
    .filter((word) => word.length > 2)
    .slice(0, 6);
  return issues && `${issues}?q=${encode(['is:issue', ...words].join(' '))}`;
}
