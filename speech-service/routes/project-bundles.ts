/*
 * Packs a book or a dub into a zip reply and turns a sent file back into a project. Nothing is
 * listed here, and taking a bundle is answered as not found.
 */
import * as routes from '#shared/wire/routes/project-bundles.ts';
import { packBook, packDub } from '../bundles/pack.ts';
import { unpackProject } from '../bundles/unpack.ts';
import { file as fileReply } from '../http/reply.ts';
import { serve } from '../http/serve.ts';
import { notFound, Refusal } from '../refusal.ts';
import { say } from '../texts.ts';

export const projectBundles = serve(routes, {
  list: () => [],

  take: () => {
    throw notFound(say('Bundle not found'));
  },

  pack: async (call, { kind, project_id: id, project }) => {
    // A dub is packed by its ID alone. The other kinds need the project itself in the body, which
    // is what makes the assertion below hold.
    if (kind !== 'dub' && !project) throw new Refusal(422, say('The project to pack is missing'));
    return fileReply(
      await (kind === 'dub' ? packDub(call, id ?? '') : packBook(call, kind, project!)),
      'application/zip',
    );
  },

  unpack: (call, { file }) => unpackProject(call, file, call.query.allow_voices === true),
});
