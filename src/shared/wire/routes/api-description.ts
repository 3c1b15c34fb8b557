import { gives, route } from '../route.ts';

/** In the form that API tools read. */
export type ApiDescription = {
  openapi: string;
  info: { title: string; version: string };
  paths: Record<string, Record<string, unknown>>;
};

export const read = route('GET /openapi.json', {
  summary: 'This description',
  gives: gives<ApiDescription>(),
});
