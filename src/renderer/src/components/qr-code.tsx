import { useMemo } from 'react';
import { encode } from 'uqr';
import { cn } from '#page/lib/cn.ts';

/** Modules around the code that scanners need to find it. */
const QUIET_ZONE = 2;

/** An address for the camera of another device: black on white in every theme. */
export function QrCode({ value, label, className }: { value: string; label: string; className?: string }) {
  const { size, path } = useMemo(() => draw(value), [value]);
  return (
    <svg
      role="img"
      aria-label={label}
      viewBox={`0 0 ${size} ${size}`}
      shapeRendering="crispEdges"
      className={cn('block aspect-square w-full max-w-52 rounded-md bg-white text-black', className)}
    >
      <path d={path} fill="currentColor" />
    </svg>
  );
}

function draw(value: string) {
  const { data, size } = encode(value, { border: QUIET_ZONE, ecc: 'M' });
  const path = data.flatMap((row, y) => row.flatMap((dark, x) => (dark ? `M${x} ${y}h1v1h-1z` : []))).join('');
  return { size, path };
}
