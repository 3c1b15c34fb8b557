/*
 * Checks how a backend's reason for an unavailable engine is turned into the user's words, first
 * by itself and then as a setup hint that also depends on the engine's id.
 */
import { expect, test } from 'vitest';
import { asrSetupHint, engineUnavailableReason } from '#page/features/models/engines/setup-guidance.ts';
import { tr } from '#page/i18n/index.ts';
import {
  fileMissingReason,
  licenseReason,
  needsConfigReason,
  noMpsReason,
  notInstalledReason,
  platformReason,
} from '#shared/utils/engine-reasons.ts';

const MODELS = 'Settings → Models';

// The place named inside a reason may vary, but the rest must fit exactly: one trailing space
// already makes it a foreign text, which is handed back unchanged, as undefined is.
test('only the own sentences of a backend are said in the user’s words, whatever place they name', () => {
  const told = tr('engines.setupStatusNotInstalled');
  expect(engineUnavailableReason(notInstalledReason(MODELS), tr)).toBe(told);
  expect(engineUnavailableReason(notInstalledReason('Model Catalogue'), tr)).toBe(told);
  for (const text of [`${platformReason} `, 'libcuda.so.1: cannot open', undefined])
    expect(engineUnavailableReason(text, tr)).toBe(text);
});

// A string must equal the hint exactly; a pattern is for hints of which only a part matters.
test.each([
  ['own-engine', notInstalledReason(MODELS), 'the hint'],
  ['own-engine', platformReason, tr('engines.setupStatusPlatform')],
  ['whisperx', noMpsReason, tr('engines.setupStatusNoMps')],
  ['whisperx', licenseReason(MODELS), tr('engines.setupStatusLicense')],
  ['faster-whisper', notInstalledReason(MODELS), /: pip install faster-whisper$/],
  ['faster-whisper', fileMissingReason(MODELS), tr('engines.setupStatusFileMissing')],
  ['faster-whisper', 'GPU lost', 'GPU lost'],
  ['parakeet-mlx', undefined, /^Apple.*: uv add parakeet-mlx$/],
  ['pytorch-whisper', fileMissingReason(MODELS), tr('engines.asrSetupRepairBundled')],
  ['pytorch-whisper', undefined, tr('engines.asrSetupBundled')],
  ['openai-compat-asr', needsConfigReason(MODELS), tr('engines.asrSetupRemote')],
  ['whisper-cpp', needsConfigReason(MODELS), tr('engines.setupStatusNeedsConfig')],
  ['whisper-cpp', fileMissingReason(MODELS), /whisper-cli into backend/],
])('%s with the reason "%s" is set up by: %s', (id, reason, expected) => {
  // Without a reason the key is left out altogether instead of being set to undefined.
  const engine = { id, install_hint: 'the hint', ...(reason !== undefined && { reason }) };
  expect(asrSetupHint(engine, tr)).toEqual(typeof expected === 'string' ? expected : expect.stringMatching(expected));
  // An empty install hint means there is nothing to set up, whatever the id and the reason are.
  expect(asrSetupHint({ ...engine, install_hint: '' }, tr)).toBeUndefined();
});
