/**
 * What the page may send, declared once: the types of the bridge's members and the host's checks both come from here.
 */
import { agentFeatures, agentIds } from '#shared/wire/agents.ts';
import { DISK_RESET_SCOPES } from '#shared/wire/maintenance.ts';
import {
  bytes,
  count,
  filledText,
  flag,
  lenient,
  list,
  number,
  oneOf,
  optional,
  or,
  record,
  text,
  textLike,
  type Read,
} from './read.ts';

/** Stands for something that the host has prepared. */
export const token = text({ least: 1 });
export const pythonConfirmation = or(token, 'invalid_python_confirmation');
export const pythonSelection = or(token, 'Python selection token is required');
export const dialogTitle = lenient(text({ most: 200 }));
export const runtimeRegion = or(oneOf('auto', 'global', 'china', 'russia', 'restricted'), 'invalid_runtime_region');
export const remoteInput = or(
  record({ url: text({ most: 2048 }), apiKey: text({ most: 8192 }) }),
  'Invalid remote backend request',
);
export const socketPath = or(oneOf('/ws/transcribe', '/ws/events', '/ws/tts'), 'Unsupported backend WebSocket path');

const dialogLabel = lenient(filledText(300));
export const pythonPath = or(text({ least: 1 }), 'Invalid Python runtime path');
export const pythonRepair = or(
  record({
    token: text(),
    pythonPath: text(),
    packages: list(text()),
    dialog: lenient(record({ title: dialogLabel, message: dialogLabel, install: dialogLabel, cancel: dialogLabel })),
  }),
  'Explicit confirmation of the exact Python repair is required',
);

const fileName = or(text({ least: 1 }), 'Invalid file name');
export const saveAudioRequest = or(
  record({
    method: optional(or(oneOf('GET', 'POST'), 'Invalid download method')),
    url: or(text({ least: 1 }), 'Invalid audio url'),
    suggestedName: fileName,
    /** The same sound encoded otherwise: it is fetched when the person chooses its ending. */
    otherForm: optional(record({ ending: oneOf('wav', 'mp3'), url: text({ least: 1 }) })),
  }),
  'Invalid save request',
);
export const saveDataRequest = or(
  record({ data: or(bytes, 'Invalid file data'), suggestedName: fileName }),
  'Invalid save request',
);
export const documentInput = or(record({ name: text(), data: bytes }), 'Invalid document input');
export const mediaTool = or(oneOf('ffmpeg', 'ffprobe'), 'Invalid media tool');
export const modelEngine = or(oneOf('dedirarur', 'mlx-audio'), 'Unsupported engine local model selector');
export const modelsReset = or(optional(flag), 'Invalid models-directory request');
export const path = or(text({ least: 1 }), 'Invalid path');
export const outsideTarget = or(text({ least: 1 }), 'Invalid url');

export const resetScopes = or(
  list(oneOf(...DISK_RESET_SCOPES), { least: 1, most: DISK_RESET_SCOPES.length }),
  'Invalid reset scope selection',
);
export const includeModels = or(flag, 'invalid_uninstall_request');
export const permissionKind = or(oneOf('microphone', 'accessibility'), 'Invalid permission settings request');

export const captureSession = or(count, 'Invalid capture session');
export const capturePhase = or(
  oneOf('starting', 'recording', 'transcribing', 'done', 'error'),
  'Invalid capture phase',
);
export const transcript = or(text(), 'Invalid transcript');
export const shortcut = or(text({ least: 1, most: 100 }), 'Invalid shortcut');
export const dictationPreferences = or(
  record({ enabled: flag, mode: oneOf('hold', 'toggle') }),
  'Invalid dictation preferences',
);
const trayLabel = text({ least: 1, most: 120 });
export const trayLabels = or(
  record({ show: trayLabel, start: trayLabel, stop: trayLabel, settings: trayLabel, exit: trayLabel }),
  'Invalid labels',
);

export const watchUpload = or(
  record({
    token: text(),
    entry: record({ name: text(), size: count, mtime: count }),
    langs: list(textLike(/^[\w-]{1,30}$/), { least: 1, most: 100 }),
    voiceId: text({ most: 200 }),
    preserveBg: flag,
  }),
  'Invalid watch upload',
);

export const siteAddress = or(filledText(8192), 'Invalid URL');
export const siteCommand = or(oneOf('back', 'forward', 'reload', 'stop'), 'Invalid browser command');
export const siteBounds = or(record({ x: number, y: number, width: number, height: number }), 'Invalid browser bounds');

export const agentListOptions = lenient(record({ refresh: lenient(flag) }));
export const repairStart = or(
  record({
    agent: or(oneOf(...agentIds), 'Unknown repair agent'),
    mode: or(oneOf('diagnose', 'fix'), 'Invalid repair mode'),
    report: text(),
    context: text(),
    workspace: or(optional(oneOf('app', 'source')), 'Invalid agent workspace'),
    features: or(optional(list(oneOf(...agentFeatures), { most: 10 })), 'Invalid agent features'),
    history: or(
      optional(list(record({ role: oneOf('user', 'assistant'), content: text({ most: 4000 }) }), { most: 12 })),
      'Invalid agent conversation',
    ),
  }),
  'Invalid repair request',
);
export const dubTranslation = or(
  record({
    requestId: or(optional(text({ most: 100 })), 'Invalid translation request id'),
    agent: or(oneOf(...agentIds), 'Unknown agent'),
    purpose: or(oneOf('translate', 'fit'), 'Invalid agent translation purpose'),
    translationInstructions: or(optional(text({ most: 5000 })), 'Invalid translation instructions'),
    targetLanguage: or(filledText(100), 'Invalid target language'),
    sourceLanguage: optional(text()),
    dialect: optional(text()),
    glossary: optional(list((entry) => entry)),
    segments: list(
      record({
        id: or(text({ least: 1 }), 'Invalid or duplicate segment id'),
        sourceText: or(text({ most: 10_000 }), 'Invalid segment source text'),
        currentText: or(optional(text()), 'Invalid current translation'),
        start: or(number, 'Invalid segment timing'),
        end: or(number, 'Invalid segment timing'),
        measuredSeconds: or(optional(number), 'Invalid measured duration'),
      }),
    ),
  }),
  'Invalid agent translation request',
);

export const updateChannel = or(oneOf('stable', 'beta'), 'Unknown update channel');
export const autoDownload = or(flag, 'Invalid automatic download setting');

export const signInOptions = or(optional(record({ intent: oneOf('login', 'signup') })), 'Invalid sign-in options');
export const accountSwitches = or(
  record({ accountEnabled: optional(flag), syncEnabled: optional(flag) }),
  'Invalid switches',
);
export const profilePatch = or(record({ display_name: text({ most: 200 }) }), 'Invalid display name');

export type TrayLabels = Read<typeof trayLabels>;
export type CapturePhase = Read<typeof capturePhase>;
export type DocumentInput = Read<typeof documentInput>;
export type DubTranslationRequest = Read<typeof dubTranslation>;
export type RemoteInput = Read<typeof remoteInput>;
export type RepairStartRequest = Read<typeof repairStart>;
export type SaveAudioRequest = Read<typeof saveAudioRequest>;
export type SaveDataRequest = Read<typeof saveDataRequest>;
export type WatchEnqueueRequest = Read<typeof watchUpload>;
