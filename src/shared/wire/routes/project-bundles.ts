/*
 * Declares how a project travels as one file: packed by one route, added again by another, with
 * two more for bundles sent by other devices. Both ways in answer with the same UnpackedProject,
 * so a caller can treat them alike.
 */
import { flag, oneOf, optional, text, upload } from '../fields.ts';
import { LARGEST_DRAFT, packedBook } from '../project-bundles.ts';
import type { ReceivedBundle, UnpackedProject } from '../projects.ts';
import { type Bytes, gives, route } from '../route.ts';

export const list = route('GET /project-bundles', {
  summary: 'Bundles that came from other devices: this service receives none',
  guests: true,
  gives: gives<ReceivedBundle[]>(),
});

export const take = route('GET /project-bundles/{id}/document', {
  summary: 'Import a bundle that came from another device',
  guests: true,
  gives: gives<UnpackedProject>(),
});

/**
 * The project can be named by its id or sent along as a draft; both are optional, so the fields
 * alone demand neither. A draft sent whole can be big, hence a limit of its own.
 */
export const pack = route('POST /project-bundles/export', {
  summary: 'Pack a project with its media and voices into one file',
  guests: true,
  json: { kind: oneOf('dub', 'stories', 'audiobook'), project_id: optional(text), project: optional(packedBook) },
  gives: gives<Bytes>(),
  largest: LARGEST_DRAFT,
});

export const unpack = route('POST /project-bundles/import', {
  summary: 'Add a project from its file; its voices come along with allow_voices=true',
  guests: true,
  query: { allow_voices: optional(flag) },
  file: { file: upload },
  gives: gives<UnpackedProject>(),
});
