import { tr } from '#page/i18n/index.ts';
import { toast } from '#page/lib/toast.ts';

export type ChannelMode = 'auto' | 'mono' | 'stereo';

export interface RecordingHandle {
  /** The microphone is being opened. */
  isStarting: boolean;
  isRecording: boolean;
  /** The finished recording is being freed of noise. */
  isCleaning: boolean;
  /** Since the recording began, to a tenth. */
  seconds: number;
  inputs: readonly Pick<MediaDeviceInfo, 'deviceId' | 'label'>[];
  /** Empty: the system's choice. */
  selectedInputId: string;
  setSelectedInputId: (id: string) => void;
  channelMode: ChannelMode;
  setChannelMode: (mode: ChannelMode) => void;
  /** Of the sound that comes in, from 0 to 1. */
  level: number;
  start: () => void;
  stop: () => void;
}

/** Records by microphone. `trackReference`: no take is made meanwhile, as the recording may become its voice. */
export function useRecording(_onRecorded: (file: File) => void, _trackReference = true): RecordingHandle {
  return {
    isStarting: false,
    isRecording: false,
    isCleaning: false,
    seconds: 0,
    inputs: [],
    selectedInputId: '',
    setSelectedInputId: () => {},
    channelMode: 'auto',
    setChannelMode: () => {},
    level: 0,
    start: () => void toast.error(tr('recording.recorder_unsupported')),
    stop: () => {},
  };
}
