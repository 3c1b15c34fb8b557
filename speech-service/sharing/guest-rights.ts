import { callSettings } from '../calls/call-settings.ts';
import type { Route } from '../http/route.ts';
import type { Service } from '../service.ts';

/** What is made with speech, and kept. Everything else belongs to the owner of the computer, and so does what comes new. */
const WORK = new Set([
  'archetypes',
  'audio',
  'audiobook',
  'batch',
  'clean-audio',
  'community',
  'convert',
  'demo_audio',
  'design',
  'dub',
  'gallery',
  'generate',
  'glossary',
  'health',
  'history',
  'jobs',
  'longform',
  'personalities',
  'personas',
  'profile-images',
  'profiles',
  'project-bundles',
  'projects',
  'stories',
  'tasks',
  'tools',
  'transcribe',
]);

/** Of that: what empties whole lists, reads the computer's files, sends it to an address, or is a setting. */
const NOT_FOR_GUESTS = new Set([
  'DELETE /history',
  'POST /tools/probe',
  'POST /dub/ingest-url',
  'POST /gallery/download',
  'PUT /archetypes/previews',
  'PUT /calls/settings',
]);

/** What the studio has to know to work at all, and sounds, whose place is among the settings. None of it names folders, accounts or addresses. */
const FACTS = new Set([
  'GET /api/settings/llm-skills',
  'GET /api/settings/performance-profile',
  'GET /api/settings/video-export',
  'GET /api/sfx/status',
  'GET /dictation/models',
  'GET /dictation/prefs',
  'GET /dictation/readiness',
  'GET /engines',
  'GET /engines/diarisation',
  'GET /engines/translation',
  'GET /engines/tts',
  'GET /model/loaded',
  'GET /model/status',
  'GET /models',
  'GET /models/install/status',
  'GET /setup/status',
  'GET /system/activity',
  'GET /sysinfo',
  'POST /api/sfx/generate',
  'POST /engines/translation/argos/packs/status',
]);

export const guestsMayCall = (service: Service): boolean => callSettings(service).allow_remote_control;

export function isForGuests(service: Service, { method, path }: Route): boolean {
  const place = `${method} ${path}`;
  const area = path.split('/')[1] ?? '';
  const isWork = WORK.has(area) || (area === 'calls' && guestsMayCall(service));
  return FACTS.has(place) || (isWork && !NOT_FOR_GUESTS.has(place));
}
