/*
 * Shows and changes how engines and video exports use the computer: the tier between speed and
 * quality, the device, the graphics card, two switches and the export format. Choices are kept in
 * the preferences, and each reply is worked out from them afresh after a change. describeDevice
 * decides which family is really in use, and the graphics report, the switches and the check of a
 * new device all build on it. No setting here can be pinned by the environment, so env_pinned is
 * false throughout.
 */
import {
  type ComputeDeviceState,
  type CudaDeviceState,
  type GpuReport,
  performanceTiers,
  type PinnableSwitch,
  type VideoExportState,
} from '#shared/wire/performance.ts';
import { describeEngines } from '../../engines/availability.ts';
import { chooseTier, describeTiers } from '../../engines/performance.ts';
import { flag, oneOf, optional, text } from '../../http/fields.ts';
import { jsonRoute, route } from '../../http/route.ts';
import { findGraphicsCards } from '../../machine/graphics-cards.ts';
import { hardwareEncoders } from '../../media/encoders.ts';
import { Refusal } from '../../refusal.ts';
import type { Service } from '../../service.ts';

const tiers = [
  route(
    'GET /api/settings/performance-profile',
    { summary: 'The choice between speed and quality', guests: true },
    ({ service }) => describeTiers(service),
  ),
  jsonRoute(
    'PUT /api/settings/performance-profile',
    'Choose between speed and quality, for everything or for one family',
    { tier: oneOf('auto', ...performanceTiers), family: optional(oneOf('tts')) },
    async ({ service }, { tier, family }) => {
      // Works out the new setting from the stored one, so a choice for one family can sit beside
      // the general one. Without a family the tier is meant for everything.
      const performance = chooseTier(service.preferences.choices.performance, tier, family);
      await service.preferences.change({ performance });
      return describeTiers(service);
    },
  ),
];

/** Everything here runs on the processor. Only a test has a card that could be used. */
function describeDevice({ preferences, conditions }: Service): ComputeDeviceState {
  // The choice counts only if this computer offers it. With “cuda” stored and no card, the
  // families are just cpu, cpu is in effect, and the choice is reported as ignored. With “auto”
  // and a card, the first family, cuda, is taken.
  const { compute_device: value = 'auto' } = preferences.choices;
  const families = conditions.graphicsCard ? ['cuda', 'cpu'] : ['cpu'];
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
 * At most one card is listed, under the value “0”, which is also what the route for choosing a
 * card accepts.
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
 * Tells in one report whether a graphics card is at work and why not, for the computer as a whole
 * and for each engine. A card from the conditions takes the place of a search on the machine.
 */
function reportGraphics(service: Service): GpuReport {
  const { effective_family: family } = describeDevice(service);
  const invented = service.conditions.graphicsCard;
  // The search can end without a result, which differs from finding no card: no result is reported
  // as a failed probe, and an empty list as no usable card.
  const cards = invented ? [{ name: invented.name, vram_gb: invented.totalGb }] : findGraphicsCards();
  // Three cases follow. A card in use gives gpu, a card beside a choice of cpu gives pinned_cpu,
  // and no card in the conditions gives cpu_by_design, even if the search finds one.
  const used = family !== 'cpu';
  const device = used ? 'gpu' : invented ? 'pinned_cpu' : 'cpu_by_design';
  const { tts, asr } = describeEngines(service);
  // Speech and transcription engines are put into one list, each marked with its kind. An engine
  // that isn't available is reported as not installed before its device is looked at, and a name
  // that is missing is replaced by the id.
  const listed = [
    ...tts.backends.map((engine) => ({ kind: 'tts', ...engine })),
    ...asr.backends.map((engine) => ({ kind: 'asr', ...engine })),
  ];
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

const devices = [
  route('GET /api/settings/compute-device', 'What the engines run on', ({ service }) => describeDevice(service)),
  jsonRoute(
    'PUT /api/settings/compute-device',
    'Choose what the engines run on',
    { value: text },
    async ({ service }, { value }) => {
      // “auto” is not among the families and is let through separately. A family that is missing
      // now is refused, though one stored earlier can still become unavailable, which
      // describeDevice handles.
      if (value !== 'auto' && !describeDevice(service).available_families.includes(value))
        throw new Refusal(422, 'This computer has no such device');
      await service.preferences.change({ compute_device: value });
      return describeDevice(service);
    },
  ),
  route('GET /api/settings/cuda-device', 'Which graphics card is used', ({ service }) => describeCard(service)),
  jsonRoute(
    'PUT /api/settings/cuda-device',
    'Choose a graphics card',
    { value: text },
    async ({ service }, { value }) => {
      // “auto” and “disabled” can be chosen without any card. “0” is accepted only while cardsOf
      // lists one.
      if (!['auto', 'disabled', ...cardsOf(service).map((card) => card.value)].includes(value))
        throw new Refusal(422, 'This computer has no such graphics card');
      await service.preferences.change({ cuda_device: value });
      return describeCard(service);
    },
  ),
  route('GET /api/settings/gpu-report', 'Whether the graphics card is used, and if not, why', ({ service }) =>
    reportGraphics(service),
  ),
];

/** They matter to engines on a graphics card: here they are only kept for one. */
const SWITCHES = {
  'offload-after-generation': { choice: 'offload_after_generation', what: 'models leave the graphics card after use' },
  'torch-compile-disabled': { choice: 'torch_compile_disabled', what: 'models do without compiling' },
} as const;

/**
 * Builds a pair of routes for each switch. The key in SWITCHES is the last part of the path, and
 * choice is the name in the preferences, so another entry there is enough for another switch. A
 * switch that was never set shows as off.
 */
const switches = Object.entries(SWITCHES).flatMap(([name, { choice, what }]) => {
  const describe = (service: Service): PinnableSwitch => ({
    enabled: service.preferences.choices[choice] ?? false,
    device: describeDevice(service).effective_family,
    env_pinned: false,
  });
  return [
    route(`GET /api/settings/perf/${name}`, `Whether ${what}`, ({ service }) => describe(service)),
    jsonRoute(
      `PUT /api/settings/perf/${name}`,
      `Choose whether ${what}`,
      { enabled: flag },
      async ({ service }, { enabled }) => {
        // The computed key writes only the one preference that belongs to this switch.
        await service.preferences.change({ [choice]: enabled });
        return describe(service);
      },
    ),
  ];
});

/**
 * Has no route to change it and reports itself as not available, so a page can tell it from a
 * switch that is merely off.
 */
const resident = route(
  'GET /api/settings/perf/gguf-resident',
  'There is no GGUF runtime that could stay loaded',
  (): PinnableSwitch => ({
    available: false,
    enabled: false,
    env_pinned: false,
  }),
);

/**
 * One list serves both the check of a request and the choices shown in the reply, so the two can't
 * drift apart.
 */
const RESOLUTIONS = ['original', '2160p', '1440p', '1080p', '720p', '480p'] as const;

async function describeVideoExport({ preferences }: Service): Promise<VideoExportState> {
  // The defaults cover a missing record as well as a single missing field: if only an encoder is
  // stored, the resolution is still “original”.
  const { encoder = 'software', max_resolution = 'original' } = preferences.choices.video_export ?? {};
  return { encoder, max_resolution, resolutions: RESOLUTIONS, hardware_encoders: await hardwareEncoders() };
}

const video = [
  route('GET /api/settings/video-export', { summary: 'How videos are written', guests: true }, ({ service }) =>
    describeVideoExport(service),
  ),
  jsonRoute(
    'PUT /api/settings/video-export',
    'Change how videos are written',
    { encoder: optional(oneOf('software', 'hardware')), max_resolution: optional(oneOf(...RESOLUTIONS)) },
    async ({ service }, change) => {
      // The new fields are laid over the stored ones, worked out from the preferences at the time
      // of the change.
      await service.preferences.change(({ video_export }) => ({ video_export: { ...video_export, ...change } }));
      return await describeVideoExport(service);
    },
  ),
];

export const performanceSettings = [...tiers, ...devices, ...switches, resident, ...video];
