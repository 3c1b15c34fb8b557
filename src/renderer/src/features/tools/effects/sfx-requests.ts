/*
 * Asks the backend for the state of the sound effects engine and for new sounds, and turns its
 * codes and errors into translated words. The limits drawn from the status serve the form and the
 * error texts alike. A sound is made only while holding the synthesis slot; if that is taken, the
 * request fails at once instead of waiting.
 */
import * as v from 'valibot';
import { useQuery } from '@tanstack/react-query';
import { tr, type PlainKey } from '#page/i18n/index.ts';
import { describeError, refusalDetail } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { acquireSynthesis } from '#page/lib/audio/synthesis-slot.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import type { PublicFailure } from '#page/lib/failure/public-failure.ts';
import * as effectRoutes from '#shared/wire/routes/sound-effects.ts';
import type { SfxStatus, SfxResult } from '#shared/wire/takes.ts';

export const SFX_ENGINE = 'moss-soundeffect';
const INSTALL_POLL_MS = 5000;

const REASONS: Readonly<Record<string, PlainKey>> = {
  host_unsupported: 'sfx.reason_host_unsupported',
  weights_missing: 'sfx.reason_weights_missing',
  not_installed: 'sfx.reason_not_installed',
  sidecar_missing: 'sfx.reason_sidecar_missing',
};

/** Why no sound can be made. */
export const sfxReason = (code: string | null | undefined): string => {
  // `Object.hasOwn` keeps a code such as `toString` from finding what every object inherits. A
  // missing or unknown code ends at the general reason.
  const key = code && Object.hasOwn(REASONS, code) ? REASONS[code] : undefined;
  return tr(key ?? 'sfx.reason_unknown');
};

export interface SfxLimits {
  min: number;
  max: number;
  max_chars: number;
}

/**
 * Each gap is filled by itself. Without a status this gives 1 to 30 seconds and 500 characters; a
 * status with only `max_seconds: 12` gives 1 to 12 and 500.
 */
export const limitsOf = (status: SfxStatus | undefined): SfxLimits => ({
  min: status?.min_seconds ?? 1,
  max: status?.max_seconds ?? 30,
  max_chars: status?.max_prompt_chars ?? 500,
});

/** Another take that is being made is no failure of the sound. */
export class SynthesisBusy extends Error {}

/**
 * Functions and not finished strings, so that the words are looked up when the failure happens,
 * with the limits known then.
 */
const ERRORS: Readonly<Record<string, (limits: SfxLimits) => string>> = {
  sfx_prompt_required: () => tr('sfx.prompt_required'),
  sfx_prompt_too_long: (limits) => tr('sfx.error_prompt_too_long', limits),
  sfx_bad_duration: (limits) => tr('sfx.error_bad_duration', limits),
  sfx_unsupported_host: () => tr('sfx.reason_host_unsupported'),
  sfx_not_installed: () => tr('sfx.reason_not_installed'),
  sfx_busy: () => tr('sfx.error_busy'),
  sfx_timeout: () => tr('sfx.error_timeout'),
  sfx_out_of_memory: () => tr('sfx.error_out_of_memory'),
};

const refusal = v.object({ code: v.string() });

/** Why a sound was not made. Where the page knows no more than that, the backend's own words follow. */
export function sfxFailure(error: unknown, limits: SfxLimits): PublicFailure {
  // An error without a code matches no entry and falls through to the checks below.
  const { code = '' } = refusalDetail(error, refusal) ?? {};
  if (Object.hasOwn(ERRORS, code)) return { reason: ERRORS[code]!(limits) };
  if (error instanceof SynthesisBusy) return { reason: error.message };
  return { reason: tr('sfx.failed'), hint: describeError(error) };
}

/** Asked again and again while the engine is being installed. */
export const useSfxStatus = () =>
  useQuery({
    queryKey: queryKeys.sfxStatus,
    queryFn: ({ signal }) => apiJson(effectRoutes.status, { signal }),
    enabled: useBackendReachable(),
    // Stops as soon as the engine is available, and doesn't start on a machine that isn't
    // supported.
    refetchInterval: ({ state: { data } }) => (data?.supported && !data.available ? INSTALL_POLL_MS : false),
  });

export async function generateSfx(prompt: string, duration: number, signal: AbortSignal): Promise<SfxResult> {
  signal.throwIfAborted();
  // Taken after the abort check, so a request already cancelled holds nothing. Whatever happens
  // later, `finally` gives the slot back; otherwise one failure would block the sounds that
  // follow.
  const release = acquireSynthesis();
  if (!release) throw new SynthesisBusy(tr('tts_errors.generation_in_progress'));
  const endActivity = beginAppActivity('synthesis');
  try {
    return await apiJson(effectRoutes.generate, { json: { prompt, duration }, signal });
  } finally {
    endActivity();
    release();
  }
}
