/*
 * Writes the recipes for calling the backend's speech and transcription routes directly, with curl
 * or the OpenAI client for Python. The setup hands over the recipes function, which first settles
 * whether the address can be shared and then builds the texts from it. Whether a text mentions the
 * key depends on remoteAuth, and then it names the variable, not the key's value.
 */
import type { Translate } from '#page/i18n/keys.ts';
import { guideUrl } from '#page/lib/failure/docs-links.ts';
import { addressOf } from '#shared/wire/request.ts';
import * as v1Routes from '#shared/wire/routes/v1.ts';
import { API_KEY_ENV, backendEndpoint, quotedAddress, remoteAuth } from './address.ts';
import { keyHint } from './key-hint.ts';
import type { IntegrationSetup, Recipe } from './setup.ts';

/**
 * Goes into a single-quoted shell word and into plain Python strings without escaping: an
 * apostrophe here would end the first, a double quote the second.
 */
const SAMPLE = { model: 'tts-1', voice: 'default', input: 'Hello from Ondrelle.', response_format: 'wav' };

const curl = (address: string, options: readonly string[]) => {
  // Double quotes let the shell fill in the variable when the command runs. A local address or a
  // remote one over http gets no header at all.
  const key = remoteAuth(address) === 'bearer' ? [`-H "Authorization: Bearer $${API_KEY_ENV}"`] : [];
  return `${[`curl ${quotedAddress(address)}`, ...key, ...options].join(' \\\n  ')}\n`;
};

function python(base: string) {
  const keyed = remoteAuth(base) === 'bearer';
  // The OpenAI client refuses to start without any key, so a filler is given where none is sent
  // for real, and also where the variable is unset.
  const key = keyed ? `os.environ.get("${API_KEY_ENV}", "not-needed")` : '"ondrelle"';
  return `${keyed ? 'import os\n\n' : ''}from openai import OpenAI

client = OpenAI(base_url=${JSON.stringify(base)}, api_key=${key})

with client.audio.speech.with_streaming_response.create(
    model="${SAMPLE.model}",
    voice="${SAMPLE.voice}",
    input="${SAMPLE.input}",
    response_format="${SAMPLE.response_format}",
) as speech:
    speech.stream_to_file("speech.wav")

with open("speech.wav", "rb") as recording:
    print(client.audio.transcriptions.create(model="whisper-1", file=recording).text)
`;
}

/**
 * The order matters to whoever runs them: the transcription command reads the speech.wav that the
 * speech command writes.
 */
function recipes(baseUrl: string, t: Translate): Recipe[] | null {
  const base = backendEndpoint(baseUrl, '/v1');
  // Settles it for the other addresses too: backendEndpoint gives null because of baseUrl alone,
  // so the templates below can't end up with the word null in them.
  if (!base) return null;
  return [
    {
      id: 'base',
      title: t('integrationCatalog.block.baseUrl'),
      hint: keyHint(base, t) ?? t('integrationCatalog.apiHint'),
      text: `${base}\n`,
    },
    {
      id: 'speech',
      title: t('integrationCatalog.block.speechCurl'),
      text: curl(`${backendEndpoint(baseUrl, addressOf(v1Routes.speak))}`, [
        // A refusal must not take the place of an older recording.
        '--fail',
        '-H "Content-Type: application/json"',
        `-d '${JSON.stringify(SAMPLE)}'`,
        '--output speech.wav',
      ]),
    },
    {
      id: 'transcription',
      transcribes: true,
      title: t('integrationCatalog.block.transcriptionCurl'),
      text: curl(`${backendEndpoint(baseUrl, addressOf(v1Routes.transcribe))}`, [
        '--fail-with-body',
        '-F file=@speech.wav',
        '-F model=whisper-1',
      ]),
    },
    { id: 'python', title: t('integrationCatalog.block.openaiPython'), text: python(base), transcribes: true },
  ];
}

export const httpApi = (): IntegrationSetup => ({
  capabilities: ['speechApi', 'transcriptionApi'],
  tagline: 'integrationCatalog.tagline.api',
  docs: guideUrl('api'),
  recipes,
});
