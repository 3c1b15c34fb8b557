/*
 * Turns a list of routes into an OpenAPI 3.1.0 document. Path parameters are read from the braces
 * in a route's path, while query and body schemas come from its valibot fields by way of
 * `schemaOf`. Nothing is kept between calls.
 */
import type { ApiDescription } from '#shared/wire/routes/api-description.ts';
import { exampleOf } from './example-of.ts';
import type { Route } from './route.ts';
import { schemaOf } from './schema-of.ts';

const BODY_TYPES = {
  json: 'application/json',
  text: 'application/json',
  form: 'multipart/form-data',
  file: 'application/octet-stream',
};

const byPath = (one: Route, other: Route) => one.path.localeCompare(other.path);

/** The description of the routes that really exist, in the form API tools read. */
export function describeApi(routes: readonly Route[], version: string): ApiDescription {
  const paths: ApiDescription['paths'] = {};
  for (const { method, path, summary, query, body } of routes.toSorted(byPath)) {
    const operation: Record<string, unknown> = {
      summary,
      tags: [path.split('/')[1]],
      parameters: [
        ...[...path.matchAll(/\{(\w+)\}/g)].map(([, name]) => ({
          name,
          in: 'path',
          required: true,
          schema: { type: 'string' },
        })),
        ...Object.entries(schemaOf(query).properties ?? {}).map(([name, schema]) => ({ name, in: 'query', schema })),
      ],
      responses: { 200: { description: 'Done' } },
    };
    if (body) {
      const schema = schemaOf(body.fields);
      const type = BODY_TYPES[body.kind];
      // A single `example` without fields would pass for none.
      const examples = body.kind === 'json' ? { examples: { least: { value: exampleOf(schema) } } } : {};
      // The body counts as required as soon as one of its fields is; with optional fields alone it
      // may be left out.
      operation['requestBody'] = {
        required: (schema.required ?? []).length > 0,
        content: { [type]: { schema, ...examples } },
      };
    }
    // Routes that share a path share one entry: GET and POST on the same path become its keys
    // `get` and `post`, which OpenAPI wants in lower case.
    (paths[path] ??= {})[method.toLowerCase()] = operation;
  }
  return { openapi: '3.1.0', info: { title: 'Ondrelle speech backend', version }, paths };
}
