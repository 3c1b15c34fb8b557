import { UNREACHABLE_HEADER } from '#shared/utils/unreachable-header.ts';
import { PAGE_LANGUAGE_HEADER } from '#shared/wire/page-language.ts';
import { addressOf, requestOf } from '#shared/wire/request.ts';
import type { AddressGiven, AnswerOf, AskedOf, Maybe, RouteRow } from '#shared/wire/route.ts';
import type { UnknownTo } from '#shared/wire/unknown-fields.ts';
import { i18n, tr } from '../../i18n/index.ts';
import { recordBackendContact } from '../backend/contact.ts';
import { isBackendReachable } from '../backend/stage.ts';
import { getBackendStatusSnapshot } from '../backend/status.ts';
import { getBridge } from '../bridge.ts';
import { ApiError, isAbortError } from './api-error.ts';
import { errorFromResponse } from './error-from-response.ts';
import { AUTH_REQUIRED_EVENT } from './link-credentials.ts';
import { holdsLostFile, LostFileError } from './lost-file.ts';
import { apiPath } from './urls.ts';

/** No answer came, or only a part of it. */
export const backendUnreachable = () => new ApiError(0, tr('tts_errors.backend_unreachable'));

/** How a request is sent, beside what its route is told. */
type Way = Pick<RequestInit, 'signal' | 'keepalive'> & {
  /** Asks whether there is an answer, and not for it. */
  readonly method?: 'HEAD';
};

type Asked<Row> = Maybe<AskedOf<Row> & Way>;

/** Also what was put together before the call may have no field that the row doesn't know. */
type Known<Row, Given extends readonly unknown[]> = [UnknownTo<Given[0], AskedOf<Row> & Way>] extends [never]
  ? Given
  : { 'the row of the route lacks this field': UnknownTo<Given[0], AskedOf<Row> & Way> }[];

/** One request to the backend through the host, which adds what authorization it needs. Never retries by itself. */
export async function apiFetch<Row extends RouteRow, const Given extends Asked<Row>>(
  row: Row,
  ...given: Given & Known<Row, Given>
): Promise<Response> {
  const [asked] = given as Asked<Row>;
  const { address, init } = requestOf(row, ...([asked] as unknown as Maybe<AskedOf<Row>>));
  return await fetchAddress(address, { ...init, ...wayOf(asked) });
}

/** The same for an address that was made of a row before, or that the backend gave. */
export async function fetchAddress(address: string, init?: RequestInit): Promise<Response> {
  if (getBridge()?.backend && !isBackendReachable(getBackendStatusSnapshot().stage)) throw backendUnreachable();
  const headers = new Headers(init?.headers);
  headers.set('accept-language', i18n.language);
  headers.set(PAGE_LANGUAGE_HEADER, i18n.language);
  let response: Response;
  try {
    response = await fetch(apiPath(address), { ...init, headers });
  } catch (error) {
    if (isAbortError(error)) throw error;
    throw (await holdsLostFile(init?.body)) ? new LostFileError() : backendUnreachable();
  }
  if (response.headers.has(UNREACHABLE_HEADER)) throw backendUnreachable();
  recordBackendContact();
  if (response.status === 401 && !getBridge()) window.dispatchEvent(new Event(AUTH_REQUIRED_EVENT));
  if (!response.ok) throw await errorFromResponse(response);
  return response;
}

const wayOf = ({ signal, keepalive, method }: Way = {}): Way => ({
  ...(method && { method }),
  ...(signal && { signal }),
  ...(keepalive && { keepalive }),
});

/** What a route answers in JSON. */
export async function apiJson<Row extends RouteRow, const Given extends Asked<Row>>(
  row: Row,
  ...given: Given & Known<Row, Given>
): Promise<AnswerOf<Row>> {
  return (await (await apiFetch<Row, Given>(row, ...given)).json()) as AnswerOf<Row>;
}

/** Where an element of the page, such as a player, finds what a route gives. */
export const apiAddress = <Row extends RouteRow>(row: Row, ...given: Maybe<AddressGiven<Row>>): string =>
  apiPath(addressOf(row, ...given));
