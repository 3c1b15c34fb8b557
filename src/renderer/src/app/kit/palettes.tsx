/*
 * Lists the theme's colour roles with a swatch for each. The result of `paletteColors` decides
 * only whether the section appears; the swatches read the CSS variables in force, so they show
 * what the page really uses.
 */
import { THEME_COLOR_ROLES, colorVariable } from '#page/lib/theme/roles.ts';
import { paletteColors } from '#page/lib/theme/preferences.ts';
import { useTheme } from '#page/lib/theme/theme.ts';
import { Section } from './section.tsx';

/** The colours of the palette in force; the built-in look has none of its own. */
export function PaletteSection() {
  const { theme, paletteId } = useTheme();
  // Returning null leaves out the heading too, not just the list.
  if (!paletteColors(paletteId, theme)) return null;
  return (
    <Section title="Colours of this palette">
      <ul className="grid grid-cols-3 gap-x-4 gap-y-1 text-xs">
        {THEME_COLOR_ROLES.map((role) => (
          <li key={role} className="flex items-center gap-2">
            <span className="size-4 shrink-0 rounded-sm border" style={{ background: `var(${colorVariable(role)})` }} />
            <span className="truncate">{role}</span>
          </li>
        ))}
      </ul>
    </Section>
  );
}
