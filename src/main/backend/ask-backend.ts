import { requestText, type SmallAnswer } from '#main/network/http-client.ts';
import { parseRecord } from '#shared/utils/parse-record.ts';
import { requestOf } from '#shared/wire/request.ts';
import type { AnswerOf, AskedOf, Maybe, RouteRow } from '#shared/wire/route.ts';

/** Asked again for every request, so that another port, backend or session counts at once. */
export interface BackendTarget {
  readonly baseUrl: string;
  /** The host's own, the credentials for a remote backend among them. */
  readonly requestHeaders: Record<string, string>;
}

/** A path of the backend; a base address with a path of its own keeps it. */
export const backendPath = (baseUrl: string, path: string): URL =>
  new URL(path.replace(/^\/+/, ''), `${baseUrl.replace(/\/+$/, '')}/`);

export const bearer = ({ token }: { token: string }) => ({ Authorization: `Bearer ${token}` });

interface Manner {
  timeoutMs: number;
  /** A longer answer counts as empty. */
  maxBytes?: number;
  redirects?: 'follow' | 'refuse';
}

interface BackendAnswer<Row> extends SmallAnswer {
  ok: boolean;
  /** Of its JSON. Another backend may say something else there. */
  fields: { readonly [Field in keyof AnswerOf<Row>]?: unknown };
}

/** Asks a speech backend for something short. Whatever it answers is no failure, only that it doesn't. */
export async function askBackend<Row extends RouteRow>(
  { baseUrl, requestHeaders }: BackendTarget,
  row: Row,
  asked: AskedOf<Row> & Manner,
): Promise<BackendAnswer<Row>> {
  const { timeoutMs, maxBytes = 1_048_576, redirects = 'refuse' } = asked;
  const { address, init } = requestOf(row, ...([asked] as unknown as Maybe<AskedOf<Row>>));
  const answer = await requestText(backendPath(baseUrl, address), {
    method: init.method,
    headers: { ...requestHeaders, ...init.headers },
    body: init.body as string | undefined,
    timeoutMs,
    maxBytes,
    redirects,
  });
  return {
    ...answer,
    ok: answer.status >= 200 && answer.status < 300,
    fields: parseRecord(answer.text) as BackendAnswer<Row>['fields'],
  };
}
