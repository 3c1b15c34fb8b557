import * as v from 'valibot';
import { askBackend, type BackendTarget } from '#main/backend/ask-backend.ts';
import type { SmallAnswer } from '#main/network/http-client.ts';
import { valueIn } from '#shared/utils/parse-record.ts';
import { readAs, soundList } from '#shared/utils/stored.ts';
import * as systemRoutes from '#shared/wire/routes/system.ts';
import type { AppControls } from './api-bridge.ts';

const log = v.object({ lines: soundList(v.string()) });

const MANNER = { timeoutMs: 8000, maxBytes: 4_194_304, redirects: 'follow' } as const;

export interface Evidence {
  title: string;
  text: string;
  /** Its newest lines stand at the end, and matter most. */
  log?: true;
}

interface Witnesses {
  backend: BackendTarget;
  controls: Pick<AppControls, 'status'>;
  /** Of the host's own process, as text. */
  recentErrors: () => string;
}

/** The evidence that an agent starts with. Of a backend that doesn't answer, the host tells what it knows. */
export async function liveDiagnostics({ backend, controls, recentErrors }: Witnesses): Promise<Evidence[]> {
  const [diagnosis, log] = await Promise.all([
    read(askBackend(backend, systemRoutes.diagnose, { query: { network: false }, ...MANNER })),
    read(askBackend(backend, systemRoutes.log, { query: { tail: 300 }, ...MANNER })),
  ]);
  const evidence: Evidence[] = [
    { title: 'Live diagnostics', text: diagnosis.text },
    { title: 'Recent backend log', text: logLines(log.text), log: true },
  ];
  if (!diagnosis.answered || !log.answered) {
    const { logTail, ...status } = controls.status();
    evidence.push(
      { title: 'State of the backend', text: JSON.stringify(status) },
      { title: 'Last output of the backend', text: logTail.join('\n'), log: true },
    );
  }
  const errors = recentErrors();
  if (errors) evidence.push({ title: 'Recent errors of the main process', text: errors, log: true });
  return evidence;
}

/** Sections that together are no longer than `most`: what a short one leaves goes to the longer ones. */
export function evidenceText(evidence: readonly Evidence[], most: number): string {
  const sections = evidence.map(({ title, text, log }) => ({ heading: `\n\n## ${title}\n`, text, log }));
  let left = most - sections.map(({ heading }) => heading).join('').length;
  for (const [at, section] of sections.toSorted((one, other) => one.text.length - other.text.length).entries()) {
    const share = Math.floor(left / (sections.length - at));
    section.text = section.log ? newestLines(section.text, share) : section.text.slice(0, share);
    left -= section.text.length;
  }
  return sections.map(({ heading, text }) => heading + text).join('');
}

function newestLines(text: string, most: number): string {
  if (text.length <= most) return text;
  const start = text.length - most;
  const lineEnd = text.indexOf('\n', start - 1);
  // Of a single line that is too long, its end.
  return text.slice(lineEnd < 0 || lineEnd === text.length - 1 ? start : lineEnd + 1);
}

/** The backend tells its log as a record; what else it says stays as it is. */
const logLines = (answer: string): string => readAs(log, valueIn(answer))?.lines.join('\n') ?? answer;

async function read(answer: Promise<SmallAnswer & { ok: boolean }>) {
  try {
    const { ok, status, text } = await answer;
    return { answered: ok, text: ok ? text : `HTTP ${status}` };
  } catch (error) {
    return { answered: false, text: (error as Error).message };
  }
}
