import { apiFetch, apiJson } from '#page/lib/api/client.ts';
import { readStoredList } from '#page/lib/api/stored-list.ts';
import { withoutEnding } from '#page/lib/files/without-ending.ts';
import type { FoundFilms, ImportedVoice, KeptVoice, UnpackedVoice } from '#shared/wire/gallery.ts';

export interface Download {
  video_url: string;
  start_time: number;
  duration: number;
  character_name: string;
  description: string;
}

const CATEGORY = 'import';
const pathOf = (id: string) => `/gallery/voices/${encodeURIComponent(id)}`;
const post = <Answer>(path: string, query: Record<string, string> = {}) =>
  apiJson<Answer>(`${path}?${new URLSearchParams(query)}`, { method: 'POST' });

export const previewOf = ({ id }: ImportedVoice): string => `${pathOf(id)}/preview`;

export const importsApi = {
  list: (signal?: AbortSignal) => readStoredList<ImportedVoice>('/gallery/voices', ['id', 'name'], signal),
  /** `from`: the recording that it was cut out of. */
  async upload(file: File, from?: ImportedVoice): Promise<void> {
    const body = new FormData();
    body.append('audio', file);
    body.append('category', CATEGORY);
    if (from) {
      body.append('character', from.character ?? '');
      body.append('description', from.description ?? '');
    }
    body.append('name', withoutEnding(file.name));
    await apiFetch('/gallery/upload', { method: 'POST', body });
  },
  /** A voice that was written to a file, with its proofs of consent. */
  persona(file: File): Promise<UnpackedVoice> {
    const body = new FormData();
    body.append('file', file);
    return apiJson('/personas/import', { method: 'POST', body });
  },
  search: async (query: string) =>
    (
      await post<FoundFilms>('/gallery/search/youtube', {
        query,
        category: CATEGORY,
        max_results: '10',
      })
    ).results,
  download: ({ start_time, duration, description, ...rest }: Download) =>
    post('/gallery/download', {
      video_url: rest.video_url,
      start_time: String(start_time),
      duration: String(duration),
      character_name: rest.character_name,
      category: CATEGORY,
      description,
    }),
  save: ({ id, name }: ImportedVoice) => post<KeptVoice>(`${pathOf(id)}/save-as-profile`, { profile_name: name }),
  async remove(id: string): Promise<void> {
    await apiFetch(pathOf(id), { method: 'DELETE' });
  },
};
