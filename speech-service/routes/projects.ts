/*
 * Lists, reads, creates, changes and removes the saved projects of the service. Saving, renaming
 * and removing look the project up inside the turn they are given, not before it, so a project
 * that has gone by then is answered as not found.
 */
import * as routes from '#shared/wire/routes/projects.ts';
import type { BodyOf } from '#shared/wire/route.ts';
import { keptList } from '../http/reply.ts';
import { serve } from '../http/serve.ts';
import { notFound, Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { ProjectContent } from '../state/projects.ts';
import { say } from '../texts.ts';

/**
 * A field that was left out is passed on as null, 0 or an empty object, not as a wish to keep the
 * earlier value.
 */
const contentOf = (sent: BodyOf<typeof routes.create>): ProjectContent => ({
  name: sent.name,
  video_path: sent.video_path ?? null,
  audio_path: sent.audio_path ?? null,
  duration: sent.duration ?? 0,
  state: sent.state ?? {},
});

function find({ projects }: Service, id: string) {
  const found = projects.find(id);
  if (!found) throw notFound(say('Project not found'));
  return found;
}

export const projects = serve(routes, {
  list: ({ service }) => keptList(service.projects.list, service.projects),

  read: async ({ service, params }) => {
    const found = find(service, params.id);
    // The fields of the found record come last and win over those of the same name in the content.
    return { ...(await service.projects.read(found)), ...found };
  },

  create: ({ service }, sent) => service.projects.save(contentOf(sent)),

  save: ({ service, params }, { updated_at: opened, ...sent }) =>
    service.projects.inTurn(async () => {
      const found = find(service, params.id);
      // Someone who opened the project before another save gets a 409 and does not overwrite it.
      // Without updated_at in the request there is no such check.
      if (opened !== undefined && opened !== found.updated_at) throw new Refusal(409, { code: 'saved_meanwhile' });
      return await service.projects.save(contentOf(sent), found);
    }),

  rename: ({ service, params }, { name }) =>
    service.projects.inTurn(() => service.projects.rename(find(service, params.id), name)),

  remove: async ({ service, params }) => {
    await service.projects.inTurn(() => service.projects.remove(find(service, params.id).id));
    return {};
  },
});
