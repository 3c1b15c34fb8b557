/*
 * Joins the session routes, answered here, with the lists that the settings, client voices, cloud
 * sync and sound effects bring along. Opening and closing a session both go by the bearer value in
 * the headers, while a ticket for a socket is made from a path.
 */
import * as sessionRoutes from '#shared/wire/routes/sessions.ts';
import { json } from '../http/reply.ts';
import { serve } from '../http/serve.ts';
import { bearerOf } from '../http/access.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';
import { clientVoices } from './settings/client-voices.ts';
import { cloudSync } from './settings/cloud-sync.ts';
import { soundEffects } from './sound-effects.ts';
import { modelSettings } from './settings/models.ts';
import { dictationSettings } from './settings/dictation.ts';
import { outsideSettings } from './settings/outside.ts';
import { performanceSettings } from './settings/performance.ts';
import { privacySettings } from './settings/privacy.ts';
import { speechOutputSettings } from './settings/speech-output.ts';
import { usageSettings } from './settings/usage.ts';
import { storageSettings } from './settings/storage.ts';
import { telephonySettings } from './settings/telephony.ts';
import { versionSettings } from './settings/versions.ts';

const sessions = serve(sessionRoutes, {
  open: ({ service, headers }) => {
    const session = service.sessions.open(bearerOf({ headers }), service.conditions.masterKey ?? '');
    // No session means a 401, thrown before anything is answered; only one that was opened goes
    // out, with 201.
    if (!session) throw new Refusal(401, say('The key is not right'));
    return json(session, 201);
  },

  close: ({ service, headers }) => {
    service.sessions.close(bearerOf({ headers }));
    // The same empty record whatever `close` returned, since nobody looks at that.
    return {};
  },

  openSocket: ({ service }, { path }) => json(service.sessions.ticket(path), 201),
});

/**
 * Each list is spread to keep this one flat; routes imported above but not spread here would be
 * missing from it.
 */
export const api = [
  ...sessions,
  ...usageSettings,
  ...performanceSettings,
  ...modelSettings,
  ...outsideSettings,
  ...dictationSettings,
  ...speechOutputSettings,
  ...privacySettings,
  ...storageSettings,
  ...versionSettings,
  ...clientVoices,
  ...cloudSync,
  ...soundEffects,
  ...telephonySettings,
];
