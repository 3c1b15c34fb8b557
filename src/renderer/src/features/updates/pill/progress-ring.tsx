const RADIUS = 6;
const LENGTH = 2 * Math.PI * RADIUS;

/** How far something is, in the place of an icon. */
export function ProgressRing({ percent }: { percent: number }) {
  const circle = { cx: 8, cy: 8, r: RADIUS, fill: 'none', stroke: 'currentColor', strokeWidth: 2 };
  return (
    <svg aria-hidden viewBox="0 0 16 16" className="-rotate-90">
      <circle {...circle} className="opacity-25" />
      <circle
        {...circle}
        strokeLinecap="round"
        strokeDasharray={LENGTH}
        strokeDashoffset={LENGTH * (1 - Math.min(100, Math.max(0, percent)) / 100)}
        className="transition-[stroke-dashoffset] duration-300 motion-reduce:transition-none"
      />
    </svg>
  );
}
