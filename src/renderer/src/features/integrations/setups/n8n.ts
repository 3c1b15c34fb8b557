/*
 * Builds a workflow for n8n, to be copied or downloaded, that asks the backend for speech when
 * started by hand. A trigger node leads to one HTTP request node, whose answer is kept as a file.
 * The address is the one thing filled in from outside; the key is left to the hint.
 */
import { guideUrl } from '#page/lib/failure/docs-links.ts';
import { addressOf } from '#shared/wire/request.ts';
import type { AskedOf } from '#shared/wire/route.ts';
import * as v1Routes from '#shared/wire/routes/v1.ts';
import { backendEndpoint } from './address.ts';
import { inOne, keyHint } from './key-hint.ts';
import type { IntegrationSetup } from './setup.ts';

/** The backend gives a take up to half an hour, and says itself when that is over. */
const TIMEOUT_MS = 31 * 60_000;

/**
 * Typed by the route's own request, so a change of its fields shows up here when the types are
 * checked.
 */
const WISH: AskedOf<typeof v1Routes.speak>['json'] = {
  model: 'tts-1',
  input: 'Ondrelle',
  voice: 'default',
  response_format: 'wav',
};

/**
 * The id is a UUID without hyphens, 32 characters, cut to 20, and is new on each call. The
 * connections find nodes by name and not by id, so renaming Start or Ondrelle must be done in both
 * places. The body is turned into text here and again with the whole workflow, since the node
 * holds its JSON as a string.
 */
const workflow = (url: string) => ({
  id: crypto.randomUUID().replaceAll('-', '').slice(0, 20),
  name: 'Ondrelle',
  active: false,
  nodes: [
    {
      id: 'ondrelle-start',
      name: 'Start',
      type: 'n8n-nodes-base.manualTrigger',
      typeVersion: 1,
      position: [0, 0],
      parameters: {},
    },
    {
      id: 'ondrelle-speech',
      name: 'Ondrelle',
      type: 'n8n-nodes-base.httpRequest',
      typeVersion: 4.2,
      position: [260, 0],
      parameters: {
        method: 'POST',
        url,
        sendBody: true,
        specifyBody: 'json',
        jsonBody: JSON.stringify(WISH, null, 2),
        options: {
          timeout: TIMEOUT_MS,
          redirect: { redirect: { followRedirects: false } },
          response: { response: { responseFormat: 'file', outputPropertyName: 'audio' } },
        },
      },
    },
  ],
  connections: { Start: { main: [[{ node: 'Ondrelle', type: 'main', index: 0 }]] } },
  settings: { executionOrder: 'v1' },
});

export const n8n = (): IntegrationSetup => ({
  capabilities: ['workflow', 'speechApi'],
  tagline: 'integrationCatalog.tagline.n8n',
  docs: guideUrl('n8n'),
  recipes(baseUrl, t) {
    const url = backendEndpoint(baseUrl, addressOf(v1Routes.speak));
    if (!url) return null;
    return [
      {
        id: 'workflow',
        title: t('integrationCatalog.block.workflow'),
        // It keeps keys itself, and reads no variable.
        hint: inOne(t('integrationCatalog.n8nHint'), keyHint(url, t, 'integrationCatalog.n8nKeyHint')),
        text: JSON.stringify(workflow(url), null, 2),
        download: { file: 'ondrelle-n8n.json', type: 'application/json' },
      },
    ];
  },
});
