/*
 * Packs a project into a zip file for download, and adds a project from an uploaded file. Export
 * picks its packer by kind, and import hands the upload to unpackProject. The two routes for
 * bundles from other devices keep no state: the list is empty, so asking for a document ends in
 * not found.
 */
import type { ReceivedBundle, UnpackedProject } from '#shared/wire/projects.ts';
import { LARGEST_MANIFEST } from '../bundles/names.ts';
import { packBook, packDub } from '../bundles/pack.ts';
import { unpackProject } from '../bundles/unpack.ts';
import { oneOf, optional, record, text, upload } from '../http/fields.ts';
import { file as fileReply } from '../http/reply.ts';
import { fileRoute, jsonRoute, route } from '../http/route.ts';
import { notFound, Refusal } from '../refusal.ts';

export const projectBundles = [
  route(
    'GET /project-bundles',
    { summary: 'Bundles that came from other devices: this service receives none', guests: true },
    (): ReceivedBundle[] => [],
  ),

  route(
    'GET /project-bundles/{id}/document',
    { summary: 'Import a bundle that came from another device', guests: true },
    () => {
      throw notFound('Bundle');
    },
  ),

  jsonRoute(
    'POST /project-bundles/export',
    { summary: 'Pack a project with its media and voices into one file', guests: true },
    { kind: oneOf('dub', 'stories', 'audiobook'), project_id: optional(text), project: optional(record) },
    async (call, { kind, project_id: id, project }) => {
      // A dub is packed by its id alone, while stories and audiobooks travel in the request. This
      // check is what makes the non-null assertion on project in the next statement hold.
      if (kind !== 'dub' && !project) throw new Refusal(422, 'The project to pack is missing');
      // A dub without an id is looked up under the empty string.
      return fileReply(
        await (kind === 'dub' ? packDub(call, id ?? '') : packBook(call, kind, project!)),
        'application/zip',
      );
    },
    // The names of its voices still join it.
    LARGEST_MANIFEST - 2 ** 20,
  ),

  fileRoute(
    'POST /project-bundles/import',
    { summary: 'Add a project from its file; its voices come along with allow_voices=true', guests: true },
    { file: upload },
    (call, { file }): Promise<UnpackedProject> => unpackProject(call, file, call.query.get('allow_voices') === 'true'),
  ),
];
