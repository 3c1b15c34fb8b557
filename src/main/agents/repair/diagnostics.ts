import { backendPath, type BackendTarget } from '#main/backend/backend-link.ts';
import { requestText } from '#main/backend/http-client.ts';

const READ_MS = 8000;
const MAX_BYTES = 4_194_304;

/** The evidence that an agent starts with. A backend that doesn't answer is part of it. */
export async function liveDiagnostics(backend: BackendTarget, hostErrors: string): Promise<string> {
  const [diagnosis, log] = await Promise.all([
    read(backend, '/system/diagnose?network=false'),
    read(backend, '/system/logs?tail=300'),
  ]);
  const sections = [`## Live diagnostics\n${diagnosis}`, `## Recent backend log\n${log}`];
  if (hostErrors) sections.push(`## Recent errors of the main process\n${hostErrors}`);
  return sections.map((section) => `\n\n${section}`).join('');
}

async function read({ baseUrl, requestHeaders }: BackendTarget, path: string): Promise<string> {
  try {
    const { status, text } = await requestText(backendPath(baseUrl, path), {
      method: 'GET',
      headers: requestHeaders,
      timeoutMs: READ_MS,
      maxBytes: MAX_BYTES,
      redirects: 'follow',
    });
    return status >= 200 && status < 300 ? text : `HTTP ${status}`;
  } catch (error) {
    return (error as Error).message;
  }
}
