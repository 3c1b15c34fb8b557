/*
 * Holds the fixed list of what can write down recordings, as plain data that other modules check,
 * describe and select from by id. An entry without a `reason` is not thereby ready: whether its
 * model, program or server is there is found out elsewhere, at the time of asking. A `reason` set
 * here is passed on as the refusal, except for the outside server, whose answer depends on its
 * configuration alone.
 */
import { notInVersionReason, platformReason } from '#shared/utils/engine-reasons.ts';
import {
  ISOLATED_WHISPER_ENGINE,
  OUTSIDE_ASR_ENGINE,
  POCKETSPHINX_ENGINE,
  WHISPER_BASE,
  WHISPER_ENGINE,
  WHISPER_LARGE,
  WHISPER_TURBO,
} from '#shared/utils/models-and-engines.ts';
import type { EngineBackend } from '#shared/wire/engines.ts';
import { phrase } from '../texts.ts';

/** Its `reason` is why it never runs here. */
export type Recogniser = Pick<
  EngineBackend,
  'id' | 'display_name' | 'hint' | 'reason' | 'install_hint' | 'isolation_mode' | 'curated_models'
>;

/**
 * Both Whisper entries share this one array, so a change to it shows in both. Selection accepts a
 * `key` in place of a repository id: “turbo” becomes `WHISPER_TURBO`, while a string that matches
 * no key is itself taken as the id.
 */
const whispers = [
  { key: 'base', repo_id: WHISPER_BASE },
  { key: 'turbo', repo_id: WHISPER_TURBO },
  { key: 'large', repo_id: WHISPER_LARGE },
];

/** What writes down recordings. Three work here, another asks a server; the others are known, and say why they can't. */
export const RECOGNISERS: readonly Recogniser[] = [
  {
    id: WHISPER_ENGINE,
    display_name: 'Faster Whisper',
    hint: phrase('Writes down 99 languages, once one of its models is there.'),
    curated_models: whispers,
  },
  {
    id: ISOLATED_WHISPER_ENGINE,
    display_name: phrase('Faster Whisper (a process of its own)'),
    hint: phrase('The same, and it can be stopped when it hangs.'),
    isolation_mode: 'subprocess',
    curated_models: whispers,
  },
  {
    id: POCKETSPHINX_ENGINE,
    display_name: 'PocketSphinx',
    hint: phrase('Gives a rough draft of clear English, without any model.'),
    install_hint: 'sudo apt install libpocketsphinx3 pocketsphinx-en-us',
    isolation_mode: 'subprocess',
  },
  {
    id: OUTSIDE_ASR_ENGINE,
    display_name: phrase('Transcription server'),
    hint: phrase('A server of your choice does the work.'),
    install_hint: phrase('Name a server below, then choose this engine.'),
  },
  { id: 'whisperx', display_name: 'WhisperX', reason: notInVersionReason },
  { id: 'moonshine', display_name: 'Moonshine', reason: notInVersionReason },
  { id: 'whisper-cpp', display_name: 'Whisper.cpp', reason: notInVersionReason },
  { id: 'mlx-whisper', display_name: 'MLX Whisper', reason: platformReason },
  { id: 'parakeet-mlx', display_name: 'Parakeet MLX', reason: platformReason },
];
