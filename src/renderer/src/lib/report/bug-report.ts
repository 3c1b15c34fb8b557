import { formatFailureFacts } from '#shared/utils/install-failure.ts';
import { lastBackendContact } from '../backend/contact.ts';
import { formatBreadcrumbs } from '../diagnostics/breadcrumbs.ts';
import { reachabilitySection } from './facts.ts';
import { gatherFacts } from './gather-facts.ts';
import { composeBugReportUrl } from './issue-address.ts';
import { crashSection, environmentLines, logSection } from './sections.ts';

const TITLE_CHARS = 100;

/** In one line, whatever was typed or thrown. */
export const oneLine = (text: string): string => text.toWellFormed().replace(/\s+/g, ' ').trim();
export const firstCharacters = (text: string, count: number): string => Array.from(text).slice(0, count).join('');

interface Observation {
  summary: string;
  error: unknown;
  /** It is about the installation of the runtime. */
  setup: boolean;
  newerVersion?: string | undefined;
}

/** The tracker's page for a new issue with all that is known; null while there is no tracker. */
export async function bugReportAddress({ summary, error, ...rest }: Observation): Promise<string | null> {
  const contact = lastBackendContact();
  const facts = await gatherFacts({ summary, error, setup: rest.setup });
  const { status, host, clean } = facts;
  const failure = status?.failure;
  const installFailed = failure && !failure.hadWorked;
  const told = oneLine(clean(summary));
  const title = firstCharacters(told, TITLE_CHARS);
  return composeBugReportUrl({
    title: installFailed ? `[Install] ${failure.code}: ${title}` : `[Bug] ${title}`,
    labels: installFailed ? 'bug,install' : 'bug',
    factsSection: failure
      ? formatFailureFacts({ ...failure, ...(host && { pathFlags: host.runtime.pathFlags }) }).map((line) =>
          clean(line),
        )
      : [],
    error,
    ctx: environmentLines(facts, { ...rest, summary: told }).join('\n'),
    crashSection: crashSection(facts),
    diagnosticSection: error ? logSection(facts) : [],
    reachabilitySection: reachabilitySection(error, status, contact),
    breadcrumbs: formatBreadcrumbs(),
    clean,
  });
}
