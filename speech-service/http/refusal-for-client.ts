import { isRecord } from '#shared/utils/parse-record.ts';

/** Where clients call that were written for another service, and read its kind of refusal. */
const PLACE = '/v1/';

/** What a refusal says, in one text. */
export function messageOf(detail: unknown): string {
  if (Array.isArray(detail))
    return detail
      .filter(isRecord)
      .map(({ loc, msg }) => `${Array.isArray(loc) ? String(loc.at(-1)) : 'body'}: ${String(msg)}`)
      .join('. ');
  if (!isRecord(detail)) return String(detail);
  return typeof detail['message'] === 'string' ? detail['message'] : JSON.stringify(detail);
}

/** The same refusal in words that such a client understands, too. */
export function refusalFor(path: string, status: number, body: Record<string, unknown>): Record<string, unknown> {
  if (!path.startsWith(PLACE)) return body;
  const { detail } = body;
  const error = {
    message: messageOf(detail),
    type: status < 500 ? 'invalid_request_error' : 'server_error',
    param: null,
    code: isRecord(detail) ? (detail['code'] ?? detail['error'] ?? null) : null,
  };
  return { ...body, error };
}
