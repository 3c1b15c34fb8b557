/*
 * Settings for what the engines run on and how videos are written. Most come as a GET and a PUT on
 * the same path with one answer type, so a page can show the answer to a change as it shows the
 * first read. The GPU report and the GGUF switch can only be read.
 */
import { flag, oneOf, optional, text } from '../fields.ts';
import {
  type ComputeDeviceState,
  type CudaDeviceState,
  type GpuReport,
  type PinnableSwitch,
  videoResolutions,
  type VideoExportState,
} from '../performance.ts';
import { gives, route } from '../route.ts';

export const device = route('GET /api/settings/compute-device', {
  summary: 'What the engines run on',
  gives: gives<ComputeDeviceState>(),
});

/**
 * `value` is plain text, not a fixed list, so the schema does not tell which devices there are.
 */
export const chooseDevice = route('PUT /api/settings/compute-device', {
  summary: 'Choose what the engines run on',
  json: { value: text },
  gives: gives<ComputeDeviceState>(),
});

export const card = route('GET /api/settings/cuda-device', {
  summary: 'Which graphics card is used',
  gives: gives<CudaDeviceState>(),
});

export const chooseCard = route('PUT /api/settings/cuda-device', {
  summary: 'Choose a graphics card',
  json: { value: text },
  gives: gives<CudaDeviceState>(),
});

export const gpuReport = route('GET /api/settings/gpu-report', {
  summary: 'Whether the graphics card is used, and if not, why',
  gives: gives<GpuReport>(),
});

export const offload = route('GET /api/settings/perf/offload-after-generation', {
  summary: 'Whether models leave the graphics card after use',
  gives: gives<PinnableSwitch>(),
});

/**
 * Shares its body and answer type with `switchUncompiled`, so one control can serve both.
 */
export const switchOffload = route('PUT /api/settings/perf/offload-after-generation', {
  summary: 'Choose whether models leave the graphics card after use',
  json: { enabled: flag },
  gives: gives<PinnableSwitch>(),
});

export const uncompiled = route('GET /api/settings/perf/torch-compile-disabled', {
  summary: 'Whether models do without compiling',
  gives: gives<PinnableSwitch>(),
});

/**
 * The switch is worded the other way round: `{ enabled: true }` turns compiling off, and `{
 * enabled: false }` lets models compile.
 */
export const switchUncompiled = route('PUT /api/settings/perf/torch-compile-disabled', {
  summary: 'Choose whether models do without compiling',
  json: { enabled: flag },
  gives: gives<PinnableSwitch>(),
});

/**
 * Has the answer type of the other switches but no PUT beside it.
 */
export const resident = route('GET /api/settings/perf/gguf-resident', {
  summary: 'There is no GGUF runtime that could stay loaded',
  gives: gives<PinnableSwitch>(),
});

export const videoExport = route('GET /api/settings/video-export', {
  summary: 'How videos are written',
  guests: true,
  gives: gives<VideoExportState>(),
});

/**
 * Either field may be left out, so `{ encoder: 'software' }` alone is a valid body that says
 * nothing of the resolution.
 */
export const changeVideoExport = route('PUT /api/settings/video-export', {
  summary: 'Change how videos are written',
  json: { encoder: optional(oneOf('software', 'hardware')), max_resolution: optional(oneOf(...videoResolutions)) },
  gives: gives<VideoExportState>(),
});
