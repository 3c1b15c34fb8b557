import { outsideAddresses } from '#shared/config/outside-addresses.ts';

export const GUIDES = {
  troubleshooting: '/docs/install/troubleshooting.md',
  macos: '/docs/install/macos.md',
  windows: '/docs/install/windows.md',
  linux: '/docs/install/linux.md',
  diarisation: '/docs/features/diarization.md',
  token: '/docs/setup/huggingface-token.md',
  dubbing: '/docs/features/dubbing.md',
  expression: '/docs/features/expressive-speech.md',
  agents: '/docs/features/agents.md',
  analytics: '/docs/features/usage-reporting.md',
  mcp: '/docs/mcp.md',
  api: '/docs/api-auth.md',
  docker: '/docs/install/docker.md',
  agenticVoice: '/docs/agentic-voice.md',
  n8n: '/docs/integrations/n8n.md',
  twilio: '/docs/integrations/twilio.md',
  calls: '/docs/features/calls.md',
} as const;
type Guide = keyof typeof GUIDES;

/** Those that can be read by now. Nothing leads to the others. */
export const WRITTEN: ReadonlySet<Guide> = new Set<Guide>(['troubleshooting']);

/** Classes that the troubleshooting guide explains under their own names. */
const OWN_SECTIONS = [
  'ANTIVIRUS_BLOCKED',
  'EXEC_REFUSED',
  'EXEC_NOEXEC_MOUNT',
  'RUNTIME_DOWNLOAD_STALLED',
  'RUNTIME_DOWNLOAD_INTERRUPTED',
  'RUNTIME_FOLDER_DENIED',
  'RUNTIME_FILES_LOCKED',
  'RUNTIME_IN_SYNCED_FOLDER',
  'SYSTEM_LIBRARY_PROBLEM',
  'UNSUPPORTED_PLATFORM',
  'SOURCE_ENV_INCOMPLETE',
  'BROKEN_VENV',
  'NATIVE_ACCESS_VIOLATION',
  'NATIVE_ILLEGAL_INSTRUCTION',
  'NATIVE_IN_PAGE_ERROR',
  'NATIVE_CRASH',
  'STARTUP_TIMEOUT_SILENT',
  'STARTUP_TIMEOUT_OUTPUT',
  'BACKEND_STARTUP_FAILED',
  'PORT_IN_USE',
  'ROCM_NOT_CONFIGURED',
];

/** The guide and its section for each error class that has one. The backend knows the same classes. */
const ERROR_DOCS = new Map<string, [guide: Guide, section?: string]>([
  ['GPU_ARCH_UNSUPPORTED', ['troubleshooting', 'generation-failure-diagnosis']],
  ['HOST_MEMORY_EXHAUSTED', ['troubleshooting', 'generation-failure-diagnosis']],
  ['DISK_FULL', ['troubleshooting', 'generation-failure-diagnosis']],
  ['WINDOWS_APP_CONTROL_BLOCKED', ['troubleshooting', 'generation-failure-diagnosis']],
  ['AUDIO_IO_FAILED', ['troubleshooting', 'generation-failure-diagnosis']],
  ['INVALID_MEDIA_FILE', ['dubbing', 'unreadable-source-file']],
  ['DIARIZATION_LOAD_FAILED', ['diarisation', 'troubleshooting']],
  ['DIARIZATION_MODEL_MISSING', ['diarisation', 'local-installation-and-repair']],
  ['GATEKEEPER_QUARANTINE', ['macos', 'gatekeeper-quarantine']],
  ['APPIMAGE_WEBKIT_WHITESCREEN', ['linux', 'appimage-white-screen-on-fedora-44--ubuntu-2404']],
  ['PKG_RESOURCES_MISSING', ['troubleshooting', 'pkg_resources-missing']],
  ['HF_AUTH_FAILED', ['token']],
  ['PYANNOTE_LICENSE_REQUIRED', ['diarisation', 'license-acceptance-flow']],
  ['POCKETTTS_GATED_WEIGHTS', ['troubleshooting', 'pockettts-gated-weights']],
  ...OWN_SECTIONS.map((name): [string, ['troubleshooting', string]] => [name, ['troubleshooting', name.toLowerCase()]]),
]);

/** A guide's address, or null as long as it isn't written, or the guides are published nowhere. */
export function guideUrl(guide: Guide, section?: string): string | null {
  const { documentation } = outsideAddresses;
  if (!documentation || !WRITTEN.has(guide)) return null;
  return `${documentation}${GUIDES[guide]}${section ? `#${section}` : ''}`;
}

/** The page that explains an error class; where there is none, the troubleshooting guide. */
export function urlFor(errorClass?: string | null): string | null {
  const place = ERROR_DOCS.get(errorClass ?? '');
  return (place && guideUrl(...place)) ?? guideUrl('troubleshooting');
}
