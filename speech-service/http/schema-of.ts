import { toJsonSchema } from '@valibot/to-json-schema';
import * as v from 'valibot';
import type { Fields } from '#shared/wire/fields.ts';

/** As much of a JSON schema as the fields of the routes come to. */
export interface Schema {
  type?: string;
  enum?: readonly unknown[];
  anyOf?: readonly Schema[];
  properties?: Readonly<Record<string, Schema>>;
  required?: readonly string[];
  items?: Schema;
}

/** What an object with these fields looks like, for whoever is to write one. */
export function schemaOf(fields: Fields): Schema {
  const { $schema: _, ...schema } = toJsonSchema(v.object(fields), {
    typeMode: 'input',
    errorMode: 'ignore',
    overrideAction: ({ valibotAction: action }) =>
      'metadata' in action ? (action.metadata as { as?: object }).as : undefined,
    // Whoever may leave a thing out has no need of null.
    overrideSchema: ({ valibotSchema, jsonSchema }) =>
      valibotSchema.type === 'nullable' ? (jsonSchema.anyOf?.[0] as object) : undefined,
  });
  return schema as Schema;
}
