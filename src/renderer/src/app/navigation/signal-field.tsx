const BARS = 96;

/** Sound behind the top of the wide navigation: it rises and falls like speech, and fades out downwards. */
export function SignalField() {
  const bars = Array.from({ length: BARS }, (_, bar) => {
    const half = 4 + 92 * Math.abs(Math.sin(bar * 0.9) * Math.sin(bar * 0.11 + 0.6) * Math.cos(bar * 0.37));
    return `M${bar * 3 + 1} ${100 - half}v${2 * half}`;
  });
  return (
    <svg
      aria-hidden
      viewBox={`0 0 ${BARS * 3} 200`}
      className="pointer-events-none absolute start-0 -top-12 h-50 w-[288px] stroke-muted-foreground stroke-2 opacity-11 [mask:linear-gradient(black_40%,transparent_85%)]"
    >
      <path d={bars.join('')} />
    </svg>
  );
}
