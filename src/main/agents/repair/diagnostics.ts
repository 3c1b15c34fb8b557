import { backendPath, type BackendTarget } from '#main/backend/backend-link.ts';
import { requestText } from '#main/backend/http-client.ts';
import type { AppControls } from './api-bridge.ts';

const READ_MS = 8000;
const MAX_BYTES = 4_194_304;

interface Witnesses {
  backend: BackendTarget;
  controls: Pick<AppControls, 'status'>;
  /** Of the host's own process, as text. */
  recentErrors: () => string;
}

/** The evidence that an agent starts with. Of a backend that doesn't answer, the host tells what it knows. */
export async function liveDiagnostics({ backend, controls, recentErrors }: Witnesses): Promise<string> {
  const [diagnosis, log] = await Promise.all([
    read(backend, '/system/diagnose?network=false'),
    read(backend, '/system/logs?tail=300'),
  ]);
  const sections = [`## Live diagnostics\n${diagnosis.text}`, `## Recent backend log\n${log.text}`];
  if (!diagnosis.answered || !log.answered) {
    const { logTail, ...status } = controls.status();
    sections.push(
      `## State of the backend\n${JSON.stringify(status)}`,
      `## Last output of the backend\n${logTail.join('\n')}`,
    );
  }
  const errors = recentErrors();
  if (errors) sections.push(`## Recent errors of the main process\n${errors}`);
  return sections.map((section) => `\n\n${section}`).join('');
}

async function read({ baseUrl, requestHeaders }: BackendTarget, path: string) {
  try {
    const { status, text } = await requestText(backendPath(baseUrl, path), {
      method: 'GET',
      headers: requestHeaders,
      timeoutMs: READ_MS,
      maxBytes: MAX_BYTES,
      redirects: 'follow',
    });
    const answered = status >= 200 && status < 300;
    return { answered, text: answered ? text : `HTTP ${status}` };
  } catch (error) {
    return { answered: false, text: (error as Error).message };
  }
}
