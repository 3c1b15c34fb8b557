/*
 * Describes and changes what speech and video export run on: the performance tier, the device, the
 * graphics card, two switches and the video encoder. Choices are kept in the preferences, and each
 * reply is worked out anew from them and from the conditions of the service. Whether a card can be
 * used rests on those conditions alone, while the cards of the computer are looked up only for the
 * report.
 */
import {
  type ComputeDeviceState,
  type CudaDeviceState,
  type GpuReport,
  type PinnableSwitch,
  videoResolutions,
  type VideoExportState,
} from '#shared/wire/performance.ts';
import * as profileRoutes from '#shared/wire/routes/performance-profile.ts';
import * as routes from '#shared/wire/routes/performance.ts';
import { describeEngines } from '../../engines/availability.ts';
import { chooseTier, describeTiers } from '../../engines/performance.ts';
import { serve } from '../../http/serve.ts';
import { findGraphicsCards } from '../../machine/graphics-cards.ts';
import { hardwareEncoders } from '../../media/encoders.ts';
import { Refusal } from '../../refusal.ts';
import type { Service } from '../../service.ts';
import { say } from '../../texts.ts';

const tiers = serve(profileRoutes, {
  state: ({ service }) => describeTiers(service),
  choose: async ({ service }, { tier, family }) => {
    // The new tier is worked out from the performance choices as they are at the moment of the
    // change.
    await service.preferences.change(({ performance }) => ({ performance: chooseTier(performance, tier, family) }));
    return describeTiers(service);
  },
});

/** Everything here runs on the processor. Only a test has a card that could be used. */
function describeDevice({ preferences, conditions }: Service): ComputeDeviceState {
  const { compute_device: value = 'auto' } = preferences.choices;
  const families = conditions.graphicsCard ? ['cuda', 'cpu'] : ['cpu'];
  // A choice that isn't available stays kept but has no effect. With cuda chosen and no card, the
  // families are just cpu, so cpu is in effect and the override counts as ignored. The choice auto
  // is no family and falls to the first: cuda with a card, otherwise cpu.
  return {
    value,
    available_families: families,
    effective_family: families.includes(value) ? value : families[0]!,
    env_pinned: false,
    override_ignored: value !== 'auto' && !families.includes(value),
    restart_required: false,
  };
}

/**
 * There is one card at most, so its value and index are fixed.
 */
const cardsOf = ({ conditions: { graphicsCard: card } }: Service) =>
  card ? [{ value: '0', index: 0, name: card.name }] : [];

const describeCard = (service: Service): CudaDeviceState => ({
  value: service.preferences.choices.cuda_device ?? 'auto',
  devices: cardsOf(service),
  env_pinned: false,
  restart_required: false,
});

/**
 * Takes the family in effect, the cards and the engines together into one report. Nothing is kept
 * or changed by it.
 */
function reportGraphics(service: Service): GpuReport {
  const { effective_family: family } = describeDevice(service);
  const invented = service.conditions.graphicsCard;
  // A card from the conditions takes the place of the search. The search may yield no list, which
  // is reported below as a failed probe and not as a computer without cards.
  const cards = invented ? [{ name: invented.name, vram_gb: invented.totalGb }] : findGraphicsCards();
  const used = family !== 'cpu';
  // This is the code for an installed engine on the processor. If a card could be used but cpu was
  // chosen, it is pinned_cpu; without such a card it is cpu_by_design.
  const device = used ? 'gpu' : invented ? 'pinned_cpu' : 'cpu_by_design';
  const { tts, asr } = describeEngines(service);
  const listed = [
    ...tts.backends.map((engine) => ({ kind: 'tts', ...engine })),
    ...asr.backends.map((engine) => ({ kind: 'asr', ...engine })),
  ];
  // For an engine, a missing installation is told first. After that, any effective device other
  // than cpu gives unknown, and only the rest get the code worked out above.
  return {
    // Only a card that could be used is idle by choice.
    state: used ? 'accelerated' : invented ? 'pinned_cpu' : cards ? 'no_gpu' : 'probe_failed',
    params: {},
    torch: {},
    gpus: cards ?? [],
    options: [],
    engines: listed.map(({ kind, id, display_name: name = id, available, effective_device }) => ({
      kind,
      id,
      name,
      code: !available ? 'not_installed' : effective_device !== 'cpu' ? 'unknown' : device,
      params: {},
    })),
  };
}

/** Both switches matter to engines on a graphics card: here they are only kept for one. */
const describeSwitch = (
  service: Service,
  choice: 'offload_after_generation' | 'torch_compile_disabled',
): PinnableSwitch => ({
  enabled: service.preferences.choices[choice] ?? false,
  device: describeDevice(service).effective_family,
  env_pinned: false,
});

async function describeVideoExport({ preferences }: Service): Promise<VideoExportState> {
  // Each choice has its own default, so having chosen only an encoder still gives the original
  // resolution.
  const { encoder = 'software', max_resolution = 'original' } = preferences.choices.video_export ?? {};
  return { encoder, max_resolution, resolutions: videoResolutions, hardware_encoders: await hardwareEncoders() };
}

const machine = serve(routes, {
  device: ({ service }) => describeDevice(service),
  chooseDevice: async ({ service }, { value }) => {
    // The choice auto is open on every computer; a family has to be among those available.
    if (value !== 'auto' && !describeDevice(service).available_families.includes(value))
      throw new Refusal(422, say('This computer has no such device'));
    await service.preferences.change({ compute_device: value });
    return describeDevice(service);
  },

  card: ({ service }) => describeCard(service),
  chooseCard: async ({ service }, { value }) => {
    // Without a card only auto and disabled are accepted. With one, its value 0 is too.
    if (!['auto', 'disabled', ...cardsOf(service).map((card) => card.value)].includes(value))
      throw new Refusal(422, say('This computer has no such graphics card'));
    await service.preferences.change({ cuda_device: value });
    return describeCard(service);
  },

  gpuReport: ({ service }) => reportGraphics(service),

  offload: ({ service }) => describeSwitch(service, 'offload_after_generation'),
  switchOffload: async ({ service }, { enabled }) => {
    await service.preferences.change({ offload_after_generation: enabled });
    return describeSwitch(service, 'offload_after_generation');
  },

  uncompiled: ({ service }) => describeSwitch(service, 'torch_compile_disabled'),
  switchUncompiled: async ({ service }, { enabled }) => {
    await service.preferences.change({ torch_compile_disabled: enabled });
    return describeSwitch(service, 'torch_compile_disabled');
  },

  // A fixed answer that depends on no preference: keeping a model resident isn't offered here.
  resident: () => ({ available: false, enabled: false, env_pinned: false }),

  videoExport: ({ service }) => describeVideoExport(service),
  changeVideoExport: async ({ service }, change) => {
    // Laid over the kept choices, so changing the encoder leaves the resolution alone.
    await service.preferences.change(({ video_export }) => ({ video_export: { ...video_export, ...change } }));
    return await describeVideoExport(service);
  },
});

/**
 * Both groups in one flat list, ready to be registered together.
 */
export const performanceSettings = [...tiers, ...machine];
