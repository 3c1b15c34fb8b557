import { fieldsOf } from '#shared/utils/parse-record.ts';
import { tr } from '../../i18n/index.ts';

const CHANNEL_COUNTS = { auto: undefined, mono: 1, stereo: 2 } as const;
export type ChannelMode = keyof typeof CHANNEL_COUNTS;
export const CHANNEL_MODES = Object.keys(CHANNEL_COUNTS) as ChannelMode[];

export type AudioInput = Pick<MediaDeviceInfo, 'deviceId' | 'label'>;

/** What is asked of the browser. No device means the system's choice. */
export function buildAudioInputConstraints(deviceId: string, channelMode: ChannelMode): MediaStreamConstraints {
  const channels = CHANNEL_COUNTS[channelMode];
  if (!deviceId && !channels) return { audio: true };
  return {
    audio: {
      ...(deviceId && { deviceId: { exact: deviceId } }),
      ...(channels && { channelCount: { ideal: channels } }),
    },
  };
}

/** Second names that browsers give to microphones which stand in the list by themselves. */
const ALIASES = new Set(['default', 'communications']);

async function findAudioInputs(): Promise<AudioInput[]> {
  // Not sooner: whoever listens for changes has the browser run a process for sound.
  navigator.mediaDevices?.addEventListener('devicechange', forgetAudioInputs);
  const devices = (await navigator.mediaDevices?.enumerateDevices?.().catch(forgetAudioInputs)) ?? [];
  return devices.filter(({ kind, deviceId }) => kind === 'audioinput' && !ALIASES.has(deviceId));
}

let found: Promise<AudioInput[]> | undefined;
/** For when the browser may know more than before. */
export const forgetAudioInputs = (): void => void (found = undefined);

/** The browser is asked once for each change: every page with a microphone wants to know. */
export const listAudioInputs = (): Promise<AudioInput[]> => (found ??= findAudioInputs());

/** The name of the failure on a device whose browser keeps its microphone from pages over plain http. */
export const WITHHELD_MICROPHONE = 'InsecureContextError';

const KNOWN_FAILURES = {
  NotAllowedError: 'recording.mic_denied',
  PermissionDeniedError: 'recording.mic_denied',
  SecurityError: 'recording.mic_denied',
  NotFoundError: 'recording.mic_not_found',
  DevicesNotFoundError: 'recording.mic_not_found',
  // A chosen microphone that is gone.
  OverconstrainedError: 'recording.mic_not_found',
  NotReadableError: 'recording.mic_busy',
  TrackStartError: 'recording.mic_busy',
  AbortError: 'recording.mic_busy',
  [WITHHELD_MICROPHONE]: 'recording.https_only',
} as const;

/** Why the microphone could not be opened, and what to do. */
export function describeMicError(failure: unknown): string {
  const { name, message } = fieldsOf(failure);
  const known = Object.entries(KNOWN_FAILURES).find(([one]) => one === name)?.[1];
  return known ? tr(known) : tr('recording.mic_error', { message: typeof message === 'string' ? message : 'unknown' });
}
