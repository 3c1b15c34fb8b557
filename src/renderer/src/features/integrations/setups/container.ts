/*
 * Builds the commands that start the backend in a container, for a POSIX shell, PowerShell and
 * Docker Compose. Both shell versions first make a random key in the shell itself, then share one
 * docker command that differs in line ending, key and folder syntax. The Compose file is written
 * separately and expects the key from outside.
 */
import { DEFAULT_BACKEND_PORT } from '#shared/config/app-config.ts';
import { guideUrl } from '#page/lib/failure/docs-links.ts';
import { API_KEY_ENV } from './address.ts';
import type { IntegrationSetup } from './setup.ts';

/** Where the backend listens inside the container. */
const INNER_PORT = 3900;
/**
 * Bound to the loopback address, so the published port is reachable from this computer and not
 * from the network.
 */
const PORTS = `127.0.0.1:${DEFAULT_BACKEND_PORT}:${INNER_PORT}`;
const DATA = '/app/kestrane_data';
/**
 * Lies inside DATA: the shell commands mount the host's model cache here, while Compose keeps the
 * models in the data volume.
 */
const MODELS = `${DATA}/huggingface`;

/** How a shell goes on in the next line, and writes the key and the shared folder of models. */
interface Shell {
  goesOn: string;
  key: string;
  models: string;
}

/**
 * The sign that continues a line must be its last character, so it is joined between the parts and
 * the image name ends without one.
 */
const run = (image: string, { goesOn, key, models }: Shell) =>
  [
    'docker run -d --name kestrane',
    `-p ${PORTS}`,
    `-e KESTRANE_PORT=${INNER_PORT}`,
    `-e ${API_KEY_ENV}=${key}`,
    `-v kestrane-data:${DATA}`,
    `-v ${models}`,
    `${image}:stable`,
  ].join(` ${goesOn}\n  `);

const posix = (
  image: string,
) => `export ${API_KEY_ENV}="$(python3 -c 'import secrets; print(secrets.token_urlsafe(32))')"

${run(image, { goesOn: '\\', key: `"$${API_KEY_ENV}"`, models: `~/.cache/huggingface:${MODELS}` })}
`;

/**
 * Gives a key of the same form as the POSIX one: 32 bytes make 44 Base64 characters, and 43 once
 * the closing = is trimmed, with + and / swapped for - and _.
 */
const powerShell = (image: string) => `$bytes = New-Object byte[] 32
[Security.Cryptography.RandomNumberGenerator]::Create().GetBytes($bytes)
$env:${API_KEY_ENV} = [Convert]::ToBase64String($bytes).TrimEnd('=').Replace('+', '-').Replace('/', '_')

${run(image, { goesOn: '`', key: `"$env:${API_KEY_ENV}"`, models: `"\${HOME}/.cache/huggingface:${MODELS}"` })}
`;

/**
 * The escaped reference reaches Compose as written, and its :? makes Compose stop with the message
 * when the key is unset or empty.
 */
const compose = (image: string) => `services:
  kestrane:
    image: ${image}:stable
    ports:
      - "${PORTS}"
    environment:
      - KESTRANE_PORT=${INNER_PORT}
      - ${API_KEY_ENV}=\${${API_KEY_ENV}:?set a long random key}
      - KESTRANE_DATA_DIR=${DATA}
      - HF_HOME=${MODELS}
    volumes:
      - kestrane-data:${DATA}
    restart: unless-stopped

volumes:
  kestrane-data:
`;

export const container = (image: string): IntegrationSetup => ({
  capabilities: ['selfHost', 'speechApi', 'transcriptionApi', 'mcp'],
  tagline: 'integrationCatalog.tagline.container',
  docs: guideUrl('docker'),
  // Takes no notice of the backend's address, since these recipes start a backend instead of
  // calling one, and so never gives null.
  recipes: (_, t) => [
    {
      id: 'run',
      title: t('integrationCatalog.block.dockerRun'),
      hint: t('integrationCatalog.dockerHint'),
      text: posix(image),
    },
    {
      id: 'run-powershell',
      title: t('integrationCatalog.block.dockerRunPowerShell'),
      text: powerShell(image),
    },
    {
      id: 'compose',
      title: t('integrationCatalog.block.dockerCompose'),
      hint: t('integrationCatalog.dockerGpuHint'),
      text: compose(image),
    },
  ],
});
