import { getFrontendLogs } from '#page/lib/diagnostics/console-capture.ts';
import { scrubText } from '#shared/utils/scrub.ts';

const ENTRIES = 60;
const ENTRY_CHARS = 2000;
/** The host hands on no more than this, and would cut the newest entries off. */
const CONTEXT_CHARS = 50_000;

/** What an agent is told of the page: where the person is, and what the console has printed of late. */
export function runContext(): string {
  const route = location.hash.replace(/^#|\?.*$/g, '') || '/';
  const frontendLogs = getFrontendLogs()
    .slice(-ENTRIES)
    // Scrubbed first: half a secret would no longer be known as one.
    .map((entry) => ({ ...entry, msg: scrubText(entry.msg).slice(0, ENTRY_CHARS) }));
  let context = JSON.stringify({ route, frontendLogs });
  while (context.length > CONTEXT_CHARS && frontendLogs.shift()) context = JSON.stringify({ route, frontendLogs });
  return context;
}
