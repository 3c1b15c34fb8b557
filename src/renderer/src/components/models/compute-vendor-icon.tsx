/*
 * Draws a small decorative mark for the maker of the device behind a runtime. The runtime string
 * goes through resolveVendor, and the answer picks a brand outline and colour from a table built
 * once when the module loads, or a plain chip icon for the generic case.
 */
import { Cpu } from 'lucide-react';
import amd from 'simple-icons/icons/amd.svg?raw';
import apple from 'simple-icons/icons/apple.svg?raw';
import intel from 'simple-icons/icons/intel.svg?raw';
import nvidia from 'simple-icons/icons/nvidia.svg?raw';
import { resolveVendor } from '#page/lib/engines/compute-runtime.ts';
import { outlineOf } from '#page/lib/svg-outline.ts';

const MARKS = {
  nvidia: { outline: outlineOf(nvidia), colour: '#76B900' },
  amd: { outline: outlineOf(amd), colour: '#ED1C24' },
  intel: { outline: outlineOf(intel), colour: '#0071C5' },
  apple: { outline: outlineOf(apple), colour: 'currentColor' },
};

/** The mark of the maker of the device that an engine runs on. The device's name stands beside it. */
export function ComputeVendorIcon({ runtime, className }: { runtime?: string | undefined; className?: string }) {
  const vendor = resolveVendor(runtime);
  // The generic case has to leave before the lookup, since MARKS holds no entry for it.
  if (vendor === 'generic') return <Cpu aria-hidden className={className} />;
  const { outline, colour } = MARKS[vendor];
  return (
    <svg aria-hidden viewBox="0 0 24 24" width={24} height={24} fill={colour} className={className}>
      <path d={outline} />
    </svg>
  );
}
