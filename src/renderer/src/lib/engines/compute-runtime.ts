export type ComputeVendor = 'nvidia' | 'amd' | 'intel' | 'apple' | 'generic';

const VENDORS: readonly [ComputeVendor, RegExp][] = [
  ['nvidia', /cuda|nvidia/i],
  ['amd', /rocm|amd|\bhip\b/i],
  ['intel', /intel|oneapi|openvino|\bxpu\b/i],
  ['apple', /apple|metal|\bmps\b/i],
];

/** Who made the device that an engine runs on, from the backend's name for it ("cuda:0"). */
export const resolveVendor = (runtime: string | null | undefined): ComputeVendor =>
  VENDORS.find(([, names]) => names.test(runtime ?? ''))?.[0] ?? 'generic';

const DEVICES: Readonly<Record<string, string>> = {
  cpu: 'CPU',
  cuda: 'CUDA',
  rocm: 'ROCm',
  hip: 'HIP',
  xpu: 'Intel XPU',
  mps: 'Apple MPS',
  vulkan: 'Vulkan',
};

/** The device as people write it; a number or name behind it stays. */
export const formatComputeRuntime = (runtime: string): string =>
  runtime.replace(/^(?:cpu|cuda|rocm|hip|xpu|mps|vulkan)/i, (device) => DEVICES[device.toLowerCase()] ?? device);
