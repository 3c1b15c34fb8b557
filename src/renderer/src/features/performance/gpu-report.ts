/*
 * Reduces the backend's report to the codes in the lists here, so that the page never looks up a
 * text for a code it doesn't know. An unknown state becomes `unknown`, while unknown remedies and
 * engines are left out.
 */
import { figure } from '#page/lib/format/figure.ts';
import { sizeIn } from '#page/lib/format/size-in.ts';
import type { GpuReport } from '#shared/wire/performance.ts';

/** What the backend may report, and the page has words for. */

const STATES = [
  'accelerated',
  'accelerated_caveat',
  'pinned_cpu',
  'no_gpu',
  'probe_failed',
  'amd_cuda_build',
  'amd_cpu_build',
  'amd_rocm_no_device',
  'nvidia_cpu_build',
  'nvidia_cuda_unavailable',
  'nvidia_rocm_build',
  'intel_unsupported',
  'kernels_missing',
  'kernels_missing_legacy',
] as const;

/**
 * Remedies keep the order in which the backend sent them, not the order of this list.
 */
const OPTIONS = [
  'vulkan_engines',
  'vulkan_engines_any',
  'rocm_windows_manual',
  'rocm_variant_linux',
  'rocm_device_access',
  'reinstall_cuda_torch',
  'update_nvidia_driver',
  'install_matching_torch',
] as const;

/** Engines that aren't installed are of no interest here. */
const ENGINE_CODES = [
  'gpu',
  'gpu_caveat',
  'cpu_by_design',
  'host_gpu_unusable',
  'host_gpu_unusable_rocm',
  'host_gpu_unusable_no_amd_path',
  'pinned_cpu',
  'no_family_path',
  'no_gpu',
  'needs_accelerator',
  'unknown',
] as const;

/**
 * Returns the matching entry of the list and not the input, which narrows a plain string to the
 * union without a cast.
 */
const known = <Code extends string>(codes: readonly Code[], code: string): Code | undefined =>
  codes.find((one) => one === code);

/** The report without what a newer backend may add. */
export function readGpuReport({ state = '', params = {}, torch, gpus = [], options = [], engines = [] }: GpuReport) {
  // Engines that are dropped here don't count towards the total either.
  const listed = engines.flatMap((engine) => {
    const code = known(ENGINE_CODES, engine.code);
    return code ? [{ ...engine, code }] : [];
  });
  // `torch` is set last and so replaces one in the params. The count goes by prefix: of `gpu`,
  // `gpu_caveat` and `host_gpu_unusable`, two are on the card.
  return {
    state: known(STATES, state) ?? ('unknown' as const),
    params: { ...params, torch: torch?.version || torch?.kind || '' },
    cards: gpus.map(({ name, vram_gb }) =>
      vram_gb ? `${name} (${sizeIn('GB', figure(vram_gb, 2, { minimumFractionDigits: 0 }))})` : name,
    ),
    remedies: options.flatMap((option) => known(OPTIONS, option) ?? []),
    engines: listed,
    onGpu: listed.filter(({ code }) => code.startsWith('gpu')).length,
  };
}
