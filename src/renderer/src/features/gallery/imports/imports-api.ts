/*
 * Wraps the gallery and persona routes in small functions for the imports page. The ones that add,
 * search or download put the same category into the request, and callers hand over files, ids or a
 * wish and never see the route details. Nothing is kept here: refreshing the list after a change
 * is left to the caller.
 */
import { apiFetch, apiJson } from '#page/lib/api/client.ts';
import { readStoredList } from '#page/lib/api/stored-list.ts';
import { withoutEnding } from '#page/lib/files/without-ending.ts';
import type { ImportedVoice } from '#shared/wire/gallery.ts';
import { addressOf } from '#shared/wire/request.ts';
import * as galleryRoutes from '#shared/wire/routes/gallery.ts';
import * as personaRoutes from '#shared/wire/routes/personas.ts';

export interface Download {
  video_url: string;
  start_time: number;
  duration: number;
  character_name: string;
  description: string;
}

/**
 * Sent with uploads, film searches and web downloads alike.
 */
const CATEGORY = 'import';

export const previewOf = ({ id }: ImportedVoice): string => addressOf(galleryRoutes.preview, { path: { id } });

export const importsApi = {
  list: (signal?: AbortSignal) => readStoredList(galleryRoutes.list, ['id', 'name'], signal),
  /** `from`: the recording that it was cut out of. */
  async upload(audio: File, from?: ImportedVoice): Promise<void> {
    // Without `from` this is undefined, and spreading it below adds no fields. With it, both
    // fields are sent, as empty strings where the recording has none.
    const about = from && { character: from.character ?? '', description: from.description ?? '' };
    await apiFetch(galleryRoutes.add, {
      form: { audio, category: CATEGORY, ...about, name: withoutEnding(audio.name) },
    });
  },
  /** A voice that was written to a file, with its proofs of consent. */
  persona: (file: File) => apiJson(personaRoutes.unpack, { form: { file } }),
  search: async (query: string) =>
    (await apiJson(galleryRoutes.searchFilms, { query: { query, category: CATEGORY, max_results: 10 } })).results,
  // The category comes after the spread, so nothing in the wish can replace it.
  download: (wish: Download) => apiJson(galleryRoutes.addFromWeb, { query: { ...wish, category: CATEGORY } }),
  save: ({ id, name }: ImportedVoice) =>
    apiJson(galleryRoutes.saveAsVoice, { path: { id }, query: { profile_name: name } }),
  async remove(id: string): Promise<void> {
    await apiFetch(galleryRoutes.remove, { path: { id } });
  },
};
