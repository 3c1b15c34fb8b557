/*
 * Draws the inline SVG for a licence category. The raw value is narrowed once, and that one result
 * picks both the outlines and the colour, so shape and colour can't disagree. The SVG is hidden
 * from screen readers, so whoever uses it has to put the meaning in words nearby.
 */
import { cn } from '#page/lib/cn.ts';
import { modelLicenseCategory, type ModelLicenseCategory } from '#page/lib/models/model-licence.ts';

/**
 * A closed box from y 8 to y 20. The noncommercial glyph has an open version of its own, with gaps
 * where the diagonal stroke crosses the edge.
 */
const BODY = 'M4 8h16a1 1 0 0 1 1 1v10a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1V9a1 1 0 0 1 1-1Z';
const HANDLE = 'M8.5 8V5.5A1.5 1.5 0 0 1 10 4h4a1.5 1.5 0 0 1 1.5 1.5V8';

/** The first outline is the main shape, which is tinted too. */
const GLYPHS: Record<ModelLicenseCategory, readonly string[]> = {
  commercial: [BODY, HANDLE, 'M3 13.5h18'],
  conditions: [BODY, HANDLE, 'M12 11.5v3', 'M12 17v.01'],
  noncommercial: ['M7.5 8H20a1 1 0 0 1 1 1v10m-3 1H4a1 1 0 0 1-1-1V8.5', HANDLE, 'M3 3l18 18'],
  unknown: [
    'M12 3a9 9 0 1 1 0 18 9 9 0 0 1 0-18Z',
    'M9.5 9.5a2.5 2.5 0 1 1 3.6 2.2c-.8.4-1.1.9-1.1 1.8',
    'M12 16.5v.01',
  ],
};

const TONES: Record<ModelLicenseCategory, string> = {
  commercial: 'text-success',
  conditions: 'text-warning',
  noncommercial: 'text-destructive',
  unknown: 'text-icon-muted',
};

/** What a licence allows, as a sign beside its words. */
export function ModelLicenseIcon({ category, className }: { category: unknown; className?: string }) {
  const known = modelLicenseCategory(category);
  // Each stroke's path is also its React key, so no two strokes of one glyph may be the same.
  const [main, ...strokes] = GLYPHS[known];
  return (
    <svg
      aria-hidden
      focusable={false}
      data-license-category={known}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={2}
      strokeLinecap="round"
      strokeLinejoin="round"
      className={cn('size-4 shrink-0', TONES[known], className)}
    >
      <path d={main} fill="currentColor" fillOpacity={0.18} />
      {strokes.map((path) => (
        <path key={path} d={path} />
      ))}
    </svg>
  );
}
