import * as v from 'valibot';
import { ifSound, readSound } from '#shared/utils/stored.ts';
import { BACKEND_MARKER } from '#shared/wire/answer-headers.ts';
import { tr } from '#page/i18n/index.ts';
import { generationFailureMessage, languageRejectionMessage } from '#page/lib/failure/messages.ts';
import { misroutedBackendMessage } from './unreachable.ts';
import { GATEWAY_STATUSES } from '#page/lib/api/error-from-response.ts';

const refusal = v.object({ detail: v.optional(v.unknown()), error: v.optional(v.unknown()) });
const told = v.object({ error_class: ifSound(v.string()), code: ifSound(v.string()), message: ifSound(v.string()) });

/** A request of this client that failed; status 0 when no answer came. */
export class DirectApiError extends Error {
  override readonly name = 'ApiError';
  readonly status: number;
  /** As the backend sent it, or what is known of a request without an answer. */
  readonly detail: unknown;
  /** The backend's name for the exception. */
  readonly errorClass: string | undefined;

  constructor(status: number, message: string, detail: unknown) {
    super(message);
    this.status = status;
    this.detail = detail;
    this.errorClass = readSound(told, detail).error_class || undefined;
  }
}

interface ErrorBody {
  detail: unknown;
  /** The form says that the backend wrote it, and no proxy or other server. */
  backendShaped: boolean;
  /** Text that is no JSON. */
  raw: boolean;
  localized?: string | undefined;
}

export async function readError(response: Response): Promise<ErrorBody> {
  const marked = Boolean(response.headers.get(BACKEND_MARKER));
  const text = await response.text().catch(() => '');
  const plain = text || response.statusText;
  let body: unknown;
  try {
    body = JSON.parse(text);
  } catch {
    const backendShaped = marked || text.trim() === 'Not Found';
    return { detail: plain, backendShaped, raw: text.trim() !== '' };
  }
  const { detail, error } = readSound(refusal, body);
  const localized = generationFailureMessage(body) ?? generationFailureMessage(detail);
  if (detail) return { detail, backendShaped: true, raw: false, localized };
  return { detail: error || plain, backendShaped: marked, raw: false, localized };
}

function wordsOf(detail: unknown): string {
  const known = languageRejectionMessage(detail);
  if (known) return known;
  const { code, message } = readSound(told, detail);
  if (code === 'argos_runtime_unavailable') return tr('engines.argosRuntimeUnavailable');
  if (typeof detail === 'string') return detail;
  return message || JSON.stringify(detail);
}

/** `toBackend`: the request was meant for the backend, so that whoever else has answered is in the wrong place. */
export function errorOf(response: Response, body: ErrorBody, url: string, toBackend: boolean): DirectApiError {
  const { status, statusText } = response;
  const { detail, backendShaped, raw, localized } = body;
  const foreign = toBackend && !backendShaped;
  if (foreign && raw && GATEWAY_STATUSES.has(status))
    return new DirectApiError(status, tr('tts_errors.proxy_gateway_error', { status }), detail);
  if (foreign && status === 404) return new DirectApiError(status, misroutedBackendMessage(url), detail);
  return new DirectApiError(status, `${`${status} ${statusText}`.trim()}: ${localized ?? wordsOf(detail)}`, detail);
}
