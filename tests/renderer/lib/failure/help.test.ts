/*
 * Covers the way from an error to help: a text or API error is sorted into a class, the class is
 * turned into a documentation address, and a backend cause into the action offered. The address
 * depends on a shared, mutable setting, which the second test fills in and clears again.
 */
import { expect, test } from 'vitest';
import { ApiError } from '#page/lib/api/api-error.ts';
import { backendCauseAction } from '#page/lib/failure/backend-cause-action.ts';
import { guideUrl, urlFor } from '#page/lib/failure/docs-links.ts';
import { classifyError } from '#page/lib/failure/error-class.ts';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';

test('an error text gives its class away', () => {
  // Neighbouring rows fix the order of the rules. "errno 281" must not pass for errno 28, and a
  // 401 that mentions pyannote goes to the licence class before the general authentication one.
  // The German message matches no wording, so its class has to come from the docs_topic in the
  // payload.
  const classes: [error: unknown, errorClass: string | undefined][] = [
    [new Error('The selected media file is damaged or incomplete'), 'INVALID_MEDIA_FILE'],
    [new Error('[Errno 28] No space left on device'), 'DISK_FULL'],
    ['[WinError 112] There is not enough space', 'DISK_FULL'],
    ['errno 281', undefined],
    ['Pocket-TTS: Access conditions', 'POCKETTTS_GATED_WEIGHTS'],
    ['pyannote: the model is missing', 'DIARIZATION_MODEL_MISSING'],
    ['pyannote: the gated model is missing', 'PYANNOTE_LICENSE_REQUIRED'],
    ['sortformer failed to load', 'DIARIZATION_LOAD_FAILED'],
    ['pyannote: 401 Client Error', 'PYANNOTE_LICENSE_REQUIRED'],
    ['401 Client Error', 'HF_AUTH_FAILED'],
    ['a white  screen', 'APPIMAGE_WEBKIT_WHITESCREEN'],
    ['“Ondrelle” is damaged and can’t be opened', 'GATEKEEPER_QUARANTINE'],
    ['应用已损坏', 'GATEKEEPER_QUARANTINE'],
    [new ApiError(507, 'Die Festplatte ist voll', { docs_topic: 'DISK_FULL' }), 'DISK_FULL'],
    [undefined, undefined],
  ];
  expect(classes.map(([error]) => [error, classifyError(error)])).toEqual(classes);
});

test('a class leads to its section, any other to the guide, and nothing to where nothing is', () => {
  // No documentation address is set at this point, so even a class with its own section leads
  // nowhere.
  expect(urlFor('BROKEN_VENV')).toBeNull();
  outsideAddresses.documentation = 'https://docs.test';
  const guide = 'https://docs.test/docs/install/troubleshooting.md';
  // "constructor" exists on every plain object, so a careless table lookup would find something
  // for it; it has to end at the general guide like any class without a section.
  expect(['BROKEN_VENV', 'HF_AUTH_FAILED', 'constructor', null].map(urlFor)).toEqual([
    `${guide}#broken_venv`,
    guide,
    guide,
    guide,
  ]);
  expect(guideUrl('linux')).toBeNull();
  // The setting is a shared object and would otherwise leak into later tests.
  outsideAddresses.documentation = null;
});

test('another folder is offered only where there is a choice', () => {
  expect(backendCauseAction('permission', true)).toBe('choose_folder');
  expect(backendCauseAction('permission', false)).toBe('retry');
  expect(backendCauseAction('native_crash', false)).toBe('copy_diagnostics');
  expect(backendCauseAction(null, true)).toBe('retry');
});
