/*
 * Declares the requests around saved dubs: list, read, create, save, rename and remove. Creating
 * and saving share their fields, and saving adds the time by which a conflict is noticed.
 */
import { number, optional, text } from '../fields.ts';
import { type DubProject, keptState } from '../projects.ts';
import { gives, route } from '../route.ts';

/**
 * Just the name is required; a dub can be saved before it has a film, a sound or a state.
 */
const project = {
  name: text,
  video_path: optional(text),
  audio_path: optional(text),
  duration: optional(number),
  state: optional(keptState),
};

export const list = route('GET /projects', {
  summary: 'Saved dubs, the last saved one first',
  guests: true,
  gives: gives<DubProject[]>(),
});

export const read = route('GET /projects/{id}', {
  summary: 'A saved dub',
  guests: true,
  gives: gives<DubProject>(),
});

export const create = route('POST /projects', {
  summary: 'Save a dub',
  guests: true,
  json: project,
  gives: gives<DubProject>(),
});

/**
 * Say a dub was opened with updated_at 100 and another page saved it at 105: a save that still
 * sends 100 is refused. A caller therefore has to take over the updated_at of each answer before
 * it saves again.
 */
export const save = route('PUT /projects/{id}', {
  summary: 'Save a dub again',
  guests: true,
  json: {
    ...project,
    /** As it was when the dub was opened: refused with 409 where somebody has saved it since. */
    updated_at: optional(number),
  },
  gives: gives<DubProject>(),
});

export const rename = route('PATCH /projects/{id}', {
  summary: 'Rename a saved dub',
  guests: true,
  json: { name: text },
  gives: gives<DubProject>(),
});

export const remove = route('DELETE /projects/{id}', {
  summary: 'Remove a saved dub; its film stays',
  guests: true,
  gives: gives<object>(),
});
