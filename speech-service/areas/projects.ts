/*
 * Lists, reads, saves, renames and removes saved dubs through service.projects. A kept project is
 * looked up from the path first, so an unknown id ends in not found before anything is written.
 * What a page sends is filled up to a whole ProjectContent before it is saved, and the looked-up
 * project is passed along when an existing one is saved again.
 */
import type { DubProject } from '#shared/wire/projects.ts';
import { number, optional, record, text } from '../http/fields.ts';
import { keptList } from '../http/reply.ts';
import { type Call, jsonRoute, route } from '../http/route.ts';
import { notFound } from '../refusal.ts';
import type { ProjectContent } from '../state/projects.ts';

const project = {
  name: text,
  video_path: optional(text),
  audio_path: optional(text),
  duration: optional(number),
  state: optional(record),
};

/**
 * The name is required; any other field may be absent or undefined.
 */
type Sent = Partial<{ [Field in keyof ProjectContent]: ProjectContent[Field] | undefined }> & { name: string };

/**
 * Gaps become null, 0 or an empty record. Saving again therefore replaces the whole content: a PUT
 * with only a name leaves a duration of 0 and an empty state.
 */
const contentOf = ({ name, video_path, audio_path, duration, state }: Sent): ProjectContent => ({
  name,
  video_path: video_path ?? null,
  audio_path: audio_path ?? null,
  duration: duration ?? 0,
  state: state ?? {},
});

function find({ service, params }: Call) {
  const found = service.projects.find(params['id'] ?? '');
  if (!found) throw notFound('Project');
  return found;
}

export const projects = [
  route('GET /projects', { summary: 'Saved dubs, the last saved one first', guests: true }, ({ service }) =>
    keptList<DubProject>(service.projects.list, service.projects),
  ),

  route('GET /projects/{id}', { summary: 'A saved dub', guests: true }, async (call): Promise<DubProject> => {
    const found = find(call);
    // The listed entry is spread last, so its fields win over those of the content where both have
    // them.
    return { ...(await call.service.projects.read(found)), ...found };
  }),

  jsonRoute(
    'POST /projects',
    { summary: 'Save a dub', guests: true },
    project,
    ({ service }, sent): Promise<DubProject> => service.projects.save(contentOf(sent)),
  ),

  jsonRoute('PUT /projects/{id}', { summary: 'Save a dub again', guests: true }, project, (call, sent) =>
    call.service.projects.save(contentOf(sent), find(call)),
  ),

  jsonRoute(
    'PATCH /projects/{id}',
    { summary: 'Rename a saved dub', guests: true },
    { name: text },
    async (call, { name }) => {
      const found = find(call);
      // The stored content is read and sent back with only the name replaced. Going through
      // contentOf would reset the paths, the duration and the state.
      return await call.service.projects.save({ ...(await call.service.projects.read(found)), name }, found);
    },
  ),

  route('DELETE /projects/{id}', { summary: 'Remove a saved dub; its film stays', guests: true }, async (call) => {
    await call.service.projects.remove(find(call).id);
    return {};
  }),
];
