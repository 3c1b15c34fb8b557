/*
 * Turns a row of the route table and what a caller gives for it into the two arguments of `fetch`.
 * `requestOf` takes the verb and picks one body, and leaves path and query to `addressOf`. Both
 * read the argument as `Loose`: the types in route.ts hold callers to the right fields, and
 * nothing is checked at run time.
 */
import type { AddressGiven, AskedOf, Maybe, RouteRow } from './route.ts';

type Plain = string | number | boolean;
type Form = Readonly<Record<string, Plain | Blob | readonly Plain[] | null | undefined>>;

interface Loose {
  path?: Readonly<Record<string, string>>;
  query?: Readonly<Record<string, Plain | null | undefined>>;
  json?: object;
  form?: Form;
  file?: Blob;
  text?: string;
}

/** Where a route is asked, from the backend's root. */
export function addressOf<Row extends RouteRow>(row: Row, ...[given]: Maybe<AddressGiven<Row>>): string {
  const { path = {}, query = {} } = (given ?? {}) as Loose;
  // 'GET /dub/srt/{id}' is cut at its first slash, and the id 'a b' makes it '/dub/srt/a%20b'. A
  // slash in a value is encoded too, so it can't add a part to the path.
  const place = row.place
    .slice(row.place.indexOf('/'))
    .replace(/\{(\w+)\}/g, (_, name: string) => encodeURIComponent(path[name] ?? ''));
  const terms = new URLSearchParams();
  // Only null and undefined are left out: false, 0 and '' are sent as they are.
  for (const [name, value] of Object.entries(query))
    if (value !== undefined && value !== null) terms.set(name, String(value));
  return terms.size > 0 ? `${place}?${terms.toString()}` : place;
}

/** A route with all that is said to it, as `fetch` takes it. */
export function requestOf<Row extends RouteRow>(row: Row, ...[given]: Maybe<AskedOf<Row>>) {
  const { json, form, file, text } = (given ?? {}) as Loose;
  const init: { method: string; body?: string | Blob | FormData; headers?: Record<string, string> } = {
    method: row.place.slice(0, row.place.indexOf(' ')),
  };
  // A form or a file gets no header here, because `fetch` writes the one for a form itself, with
  // the boundary between its fields.
  if (json ?? text) init.headers = { 'content-type': 'application/json' };
  if (json) init.body = JSON.stringify(json);
  else if (text !== undefined) init.body = text;
  else if (file) init.body = file;
  else if (form) init.body = formOf(form);
  return { address: addressOf(row, ...([given] as unknown as Maybe<AddressGiven<Row>>)), init };
}

/** Of a list each value goes by its own. */
function formOf(fields: Form): FormData {
  const form = new FormData();
  // null and undefined become an empty list and send nothing, while ['a', 'b'] sends the same name
  // twice.
  for (const [name, value] of Object.entries(fields))
    for (const one of [value ?? []].flat()) form.append(name, one instanceof Blob ? one : String(one));
  return form;
}
