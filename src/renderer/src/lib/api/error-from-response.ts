import * as v from 'valibot';
import { recordIn } from '#shared/utils/parse-record.ts';
import { ifSound, readSound } from '#shared/utils/stored.ts';
import { BACKEND_MARKER } from '#shared/wire/answer-headers.ts';
import { tr } from '../../i18n/index.ts';
import { generationFailureMessage, languageRejectionMessage } from '../failure/messages.ts';
import { announceModelLicenceRequired } from '../models/model-licence.ts';
import { ApiError } from './api-error.ts';

/** With these a proxy answers in the backend's place. */
export const GATEWAY_STATUSES: ReadonlySet<number> = new Set([
  502, 503, 504, 520, 521, 522, 523, 524, 525, 526, 527, 530,
]);

const coded = v.object({ code: ifSound(v.string()), message: ifSound(v.string()) });

/** The text of a backend's `detail`. Only known codes are put into the interface's language, never a server's key. */
export function detailToString(detail: unknown): string {
  if (detail === undefined || detail === null) return '';
  if (typeof detail === 'string') return detail;
  const known = languageRejectionMessage(detail) ?? generationFailureMessage(detail);
  if (known) return known;
  const { code, message } = readSound(coded, detail);
  switch (code) {
    case 'argos_runtime_unavailable':
      return tr('engines.argosRuntimeUnavailable');
    case 'dub_background_unavailable':
      return tr('dubIntegrity.backgroundUnavailable');
    case 'source_language_required':
      return tr('workflowRun.invalid_language');
  }
  return message?.trim() ? message : JSON.stringify(detail);
}

/** The host answers so in the place of a backend that can't be reached, or that ended before it had answered. */
const isHostAnswer = (status: number, payload: Record<string, unknown> | null) =>
  status === 503 && typeof payload?.['detail'] === 'string' && payload['detail'].startsWith('Backend unreachable: ');

function detailOfPayload(payload: Record<string, unknown>, text: string): string {
  if (announceModelLicenceRequired(payload)) return tr('modelLicense.requiredError');
  const known = generationFailureMessage(payload);
  if (known) return known;
  if ('detail' in payload) return detailToString(payload['detail']);
  for (const key of ['error', 'message']) if (typeof payload[key] === 'string') return payload[key].trim();
  return text.trim();
}

/** Turns any refusal into one readable text; an HTML page of a proxy is never shown. */
export async function errorFromResponse(response: Response): Promise<ApiError> {
  const { status } = response;
  const text = await response.text().catch(() => '');
  const payload = recordIn(text) ?? null;
  if (!payload && text.trim() && GATEWAY_STATUSES.has(status) && !response.headers.has(BACKEND_MARKER))
    return new ApiError(status, tr('tts_errors.proxy_gateway_error', { status }));
  if (status === 404 && payload && payload['detail'] === 'Not Found' && Object.keys(payload).length === 1) {
    const route = URL.parse(response.url)?.pathname || '/';
    return new ApiError(status, tr('tts_errors.route_not_found', { route }), payload);
  }
  if (isHostAnswer(status, payload)) return new ApiError(status, tr('tts_errors.backend_unreachable'), payload);
  const detail = payload ? detailOfPayload(payload, text) : text.trim();
  const statusLine = `HTTP ${status}${response.statusText ? ` ${response.statusText}` : ''}`;
  return new ApiError(status, detail || statusLine, payload);
}
