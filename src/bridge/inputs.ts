/**
 * What the page may send, declared once: the types of the bridge's members and the host's checks both come from here.
 */
import { agentFeatures, agentIds } from '#shared/wire/agents.ts';
import { DISK_RESET_SCOPES } from '#shared/wire/maintenance.ts';
import { lenient } from '#shared/wire/fields.ts';
import * as sockets from '#shared/wire/routes/sockets.ts';
import * as v from 'valibot';

/**
 * Length counts UTF-16 units and both bounds are inclusive. Nothing is trimmed, so { least: 1 }
 * refuses '' and lets ' ' through.
 */
const text = ({ least = 0, most = Infinity } = {}) => v.pipe(v.string(), v.minLength(least), v.maxLength(most));
/**
 * The limit applies to the value as sent, spaces included, and trim() serves the check alone: ' a
 * ' fits and stays ' a '.
 */
const filledText = (most = Infinity) =>
  v.pipe(
    text({ most }),
    v.check((value) => value.trim() !== ''),
  );
/**
 * NaN fails v.number() and Infinity fails v.finite(); fractions and negatives fit.
 */
const number = v.pipe(v.number(), v.finite());
/**
 * Safe integers from 0 to 2^53 - 1, so 1.5 and -1 fail.
 */
const count = v.pipe(v.number(), v.safeInteger(), v.minValue(0));
const flag = v.boolean();
/**
 * A Node Buffer fits, being a Uint8Array; a DataView or Float32Array does not.
 */
const bytes = v.union([v.instance(Uint8Array<ArrayBufferLike>), v.instance(ArrayBuffer)]);
/**
 * The const type parameter keeps the words as literals, so the inferred type is their union
 * instead of string.
 */
const oneOf = <const T extends string>(...words: T[]) => v.picklist(words);
const list = <const T extends v.GenericSchema>(item: T, { least = 0, most = Infinity } = {}) =>
  v.pipe(v.array(item), v.minLength(least), v.maxLength(most));

/** Stands for something that the host has prepared. */
export const token = text({ least: 1 });
/**
 * v.message gives its words to each issue inside that has none nearer, so of nested messages the
 * innermost wins. Here an empty or non-string token yields 'invalid_python_confirmation'.
 */
export const pythonConfirmation = v.message(token, 'invalid_python_confirmation');
export const pythonSelection = v.message(token, 'Python selection token is required');
export const dialogTitle = lenient(text({ most: 200 }));
export const runtimeRegion = v.message(
  oneOf('auto', 'global', 'china', 'russia', 'restricted'),
  'invalid_runtime_region',
);
/**
 * Both keys must be present, though '' fits either; an absent apiKey is refused.
 */
export const remoteInput = v.message(
  v.object({ url: text({ most: 2048 }), apiKey: text({ most: 8192 }) }),
  'Invalid remote backend request',
);
/**
 * Each export of the sockets module must have a path, since all are taken: a route added there is
 * accepted here at once.
 */
export const socketPath = v.message(
  oneOf(...Object.values(sockets).map(({ path }) => path)),
  'Unsupported backend WebSocket path',
);

const dialogLabel = lenient(filledText(300));
export const pythonPath = v.message(text({ least: 1 }), 'Invalid Python runtime path');
export const pythonRepair = v.message(
  v.object({
    token: text(),
    pythonPath: text(),
    packages: list(text()),
    dialog: lenient(v.object({ title: dialogLabel, message: dialogLabel, install: dialogLabel, cancel: dialogLabel })),
  }),
  'Explicit confirmation of the exact Python repair is required',
);

const fileName = v.message(text({ least: 1 }), 'Invalid file name');
/**
 * A url of '' yields 'Invalid audio url', while a wrong ending in otherForm, which has no words of
 * its own, yields 'Invalid save request'. As in the other objects here, keys not named are
 * dropped.
 */
export const saveAudioRequest = v.message(
  v.object({
    method: v.optional(v.message(oneOf('GET', 'POST'), 'Invalid download method')),
    url: v.message(text({ least: 1 }), 'Invalid audio url'),
    suggestedName: fileName,
    /** The same sound encoded otherwise: it is fetched when the person chooses its ending. */
    otherForm: v.optional(v.object({ ending: oneOf('wav', 'mp3'), url: text({ least: 1 }) })),
  }),
  'Invalid save request',
);
export const saveDataRequest = v.message(
  v.object({ data: v.message(bytes, 'Invalid file data'), suggestedName: fileName }),
  'Invalid save request',
);
/** Also names a file. */
export const bookId = v.message(v.pipe(v.string(), v.regex(/^[\w-]{1,100}$/)), 'Invalid book');
export const bookCopy = v.message(bytes, 'Invalid file data');
export const documentInput = v.message(v.object({ name: text(), data: bytes }), 'Invalid document input');
export const mediaTool = v.message(oneOf('ffmpeg', 'ffprobe'), 'Invalid media tool');
export const modelEngine = v.message(oneOf('dedirarur', 'mlx-audio'), 'Unsupported engine local model selector');
/**
 * Undefined fits, so the page may leave the argument out; null does not.
 */
export const modelsReset = v.message(v.optional(flag), 'Invalid models-directory request');
export const path = v.message(text({ least: 1 }), 'Invalid path');
export const outsideTarget = v.message(text({ least: 1 }), 'Invalid url');

/**
 * At least one scope is needed. The cap counts entries, not different ones, so a repeated scope is
 * not refused by itself.
 */
export const resetScopes = v.message(
  list(oneOf(...DISK_RESET_SCOPES), { least: 1, most: DISK_RESET_SCOPES.length }),
  'Invalid reset scope selection',
);
/**
 * Required, unlike modelsReset: leaving it out is refused instead of being read as false.
 */
export const includeModels = v.message(flag, 'invalid_uninstall_request');
export const permissionKind = v.message(oneOf('microphone', 'accessibility'), 'Invalid permission settings request');

/**
 * 0 is a valid session, so test for null, not for falsiness, where it may be absent, as in
 * capture.cancel.
 */
export const captureSession = v.message(count, 'Invalid capture session');
export const capturePhase = v.message(
  oneOf('starting', 'recording', 'transcribing', 'done', 'error'),
  'Invalid capture phase',
);
/** Why a dictation has failed, in a word or two for the diagnostics. */
export const captureIssue = v.message(
  v.optional(v.pipe(v.string(), v.regex(/^[a-z ]{1,50}$/i))),
  'Invalid capture issue',
);
export const transcript = v.message(text(), 'Invalid transcript');
export const shortcut = v.message(text({ least: 1, most: 100 }), 'Invalid shortcut');
export const dictationPreferences = v.message(
  v.object({ enabled: flag, mode: oneOf('hold', 'toggle') }),
  'Invalid dictation preferences',
);
const trayLabel = text({ least: 1, most: 120 });
/**
 * All five labels go together: one missing or empty refuses the set.
 */
export const trayLabels = v.message(
  v.object({ show: trayLabel, start: trayLabel, stop: trayLabel, settings: trayLabel, exit: trayLabel }),
  'Invalid labels',
);

/**
 * size and mtime are counts, so a fractional mtime such as 12.5 is refused and must be rounded by
 * the sender. A language is 1 to 30 word characters or hyphens: 'pt-BR' fits, 'pt BR' does not.
 */
export const watchUpload = v.message(
  v.object({
    token: text(),
    entry: v.object({ name: text(), size: count, mtime: count }),
    langs: list(v.pipe(v.string(), v.regex(/^[\w-]{1,30}$/)), { least: 1, most: 100 }),
    voiceId: text({ most: 200 }),
    preserveBg: flag,
  }),
  'Invalid watch upload',
);

export const siteAddress = v.message(filledText(8192), 'Invalid URL');
export const siteCommand = v.message(oneOf('back', 'forward', 'reload', 'stop'), 'Invalid browser command');
export const siteBounds = v.message(
  v.object({ x: number, y: number, width: number, height: number }),
  'Invalid browser bounds',
);

export const agentListOptions = lenient(v.object({ refresh: lenient(flag) }));
/**
 * With 12 turns of at most 4000 each, history holds up to 48,000 characters; a thirteenth turn
 * refuses the request instead of being cut off.
 */
export const repairStart = v.message(
  v.object({
    agent: v.message(oneOf(...agentIds), 'Unknown repair agent'),
    mode: v.message(oneOf('diagnose', 'fix'), 'Invalid repair mode'),
    report: text(),
    context: text(),
    workspace: v.message(v.optional(oneOf('app', 'source')), 'Invalid agent workspace'),
    features: v.message(v.optional(list(oneOf(...agentFeatures), { most: 10 })), 'Invalid agent features'),
    history: v.message(
      v.optional(list(v.object({ role: oneOf('user', 'assistant'), content: text({ most: 4000 }) }), { most: 12 })),
      'Invalid agent conversation',
    ),
  }),
  'Invalid repair request',
);
export const agreed = v.message(flag, 'Invalid answer');
/**
 * Optional admits undefined but not null: measuredSeconds: null yields 'Invalid measured
 * duration'. Glossary entries are v.unknown(), so whoever uses them must check their form. An
 * empty segments list fits.
 */
export const dubTranslation = v.message(
  v.object({
    requestId: v.message(v.optional(text({ most: 100 })), 'Invalid translation request id'),
    agent: v.message(oneOf(...agentIds), 'Unknown agent'),
    purpose: v.message(oneOf('translate', 'fit'), 'Invalid agent translation purpose'),
    translationInstructions: v.message(v.optional(text({ most: 5000 })), 'Invalid translation instructions'),
    targetLanguage: v.message(filledText(100), 'Invalid target language'),
    sourceLanguage: v.optional(text()),
    dialect: v.optional(text()),
    glossary: v.optional(v.array(v.unknown())),
    segments: list(
      v.object({
        id: v.message(text({ least: 1 }), 'Invalid or duplicate segment id'),
        sourceText: v.message(text({ most: 10_000 }), 'Invalid segment source text'),
        currentText: v.message(v.optional(text()), 'Invalid current translation'),
        start: v.message(number, 'Invalid segment timing'),
        end: v.message(number, 'Invalid segment timing'),
        measuredSeconds: v.message(v.optional(number), 'Invalid measured duration'),
      }),
    ),
  }),
  'Invalid agent translation request',
);

export const updateChannel = v.message(oneOf('stable', 'beta'), 'Unknown update channel');
export const autoDownload = v.message(flag, 'Invalid automatic download setting');

/**
 * The whole argument may be missing, but {} is refused, because an object must name its intent.
 */
export const signInOptions = v.message(
  v.optional(v.object({ intent: oneOf('login', 'signup') })),
  'Invalid sign-in options',
);
/**
 * Each switch may be sent alone, and a missing one stays distinct from false; {} fits too.
 */
export const accountSwitches = v.message(
  v.object({ accountEnabled: v.optional(flag), syncEnabled: v.optional(flag) }),
  'Invalid switches',
);
/**
 * Since v.object drops unnamed keys, display_name is the one field that can come through.
 */
export const profilePatch = v.message(v.object({ display_name: text({ most: 200 }) }), 'Invalid display name');

/**
 * These types are taken from the schemas' output, so a changed check changes the type with it.
 */
export type TrayLabels = v.InferOutput<typeof trayLabels>;
export type CapturePhase = v.InferOutput<typeof capturePhase>;
export type DocumentInput = v.InferOutput<typeof documentInput>;
export type DubTranslationRequest = v.InferOutput<typeof dubTranslation>;
export type RemoteInput = v.InferOutput<typeof remoteInput>;
export type RepairStartRequest = v.InferOutput<typeof repairStart>;
export type SaveAudioRequest = v.InferOutput<typeof saveAudioRequest>;
export type SaveDataRequest = v.InferOutput<typeof saveDataRequest>;
export type WatchEnqueueRequest = v.InferOutput<typeof watchUpload>;
