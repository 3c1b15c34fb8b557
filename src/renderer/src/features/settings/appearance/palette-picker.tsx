/*
 * Offers the palettes for one appearance, light or dark, as a grid of small previews. The chosen
 * id is read from the theme preferences and written back there together with the mode. Preview
 * only paints the four colours it is given, which come from the palette or, where none are found,
 * from the interface's own.
 */
import { Check } from 'lucide-react';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { AVAILABLE_PALETTES, paletteColors } from '#page/lib/theme/preferences.ts';
import type { ThemeAppearance, ThemeColors } from '#page/lib/theme/roles.ts';
import { useTheme } from '#page/lib/theme/theme.ts';

/**
 * The colour roles that Preview paints; a fallback in BASE needs no more than these.
 */
type Swatch = Pick<ThemeColors, 'canvas' | 'sidebar' | 'text' | 'messageAction'>;

/** The interface's own colours, which no palette lists. */
const BASE: Record<ThemeAppearance, Swatch> = {
  light: { canvas: '#fdfdfd', sidebar: '#fafafa', text: '#27272a', messageAction: '#2449df' },
  dark: { canvas: '#0a0a0a', sidebar: '#111111', text: '#f5f5f5', messageAction: '#3268ef' },
};

/** The palette for one appearance; choosing one also turns to that appearance. */
export function PalettePicker({ appearance }: { appearance: ThemeAppearance }) {
  const { t } = useTranslation();
  const { updateTheme, ...preferences } = useTheme();
  // The preferences hold one palette id under each appearance's name, so the same key serves for
  // reading here and for writing below.
  const chosen = preferences[appearance];
  // Differs by appearance, giving palette-light and palette-dark, so two pickers on one page label
  // their groups without sharing an id.
  const heading = `palette-${appearance}`;
  // The default entry is put in front because the available palettes are followed by no entry for
  // the interface's own colours.
  const palettes = [{ id: 'default', label: t('themeAppearance.default') }, ...AVAILABLE_PALETTES];
  // An empty report keeps the palette but still sets the mode. With dark mode on and signal chosen
  // for light, pressing signal in the light picker reports no id, so light stays signal and the
  // mode turns to light.
  return (
    <div className="grid gap-3 px-4 py-3">
      <h3 id={heading} className="font-medium">
        {t(`themeAppearance.${appearance}`)}
      </h3>
      <ToggleGroup
        aria-labelledby={heading}
        className="-mx-1.5 grid w-auto grid-cols-2 @xl/settings:grid-cols-3"
        value={[chosen]}
        onValueChange={([id]) => updateTheme({ [appearance]: id ?? chosen, mode: appearance })}
      >
        {palettes.map(({ id, label }) => (
          <ToggleGroupItem
            key={id}
            value={id}
            className="grid h-auto grid-cols-[minmax(0,1fr)] gap-1.5 rounded-lg p-1.5 text-start text-xs font-normal text-foreground hover:bg-muted aria-pressed:bg-transparent aria-pressed:font-medium data-pressed:bg-transparent aria-pressed:ring-2 aria-pressed:ring-primary aria-pressed:ring-inset"
          >
            <Preview colors={paletteColors(id, appearance) ?? BASE[appearance]} />
            <span className="flex justify-between px-1">
              {label}
              {id === chosen && <Check aria-hidden className="size-3.5" />}
            </span>
          </ToggleGroupItem>
        ))}
      </ToggleGroup>
    </div>
  );
}

/** The studio in small: the navigation's strip, lines of text and the main button. */
function Preview({ colors }: { colors: Swatch }) {
  const line = 'h-0.5 rounded-full opacity-55';
  const ink = { background: colors.text };
  // Hidden from screen readers, since the label beside it names the palette. Forced colours are
  // switched off for it, or a high-contrast mode would paint the previews alike.
  return (
    <span
      aria-hidden
      className="relative grid h-13 forced-color-adjust-none grid-cols-[1.75rem_1fr] overflow-hidden rounded-sm after:absolute after:inset-0 after:rounded-sm after:border after:border-[color-mix(in_oklab,var(--foreground)_14%,transparent)]"
    >
      <span className="grid content-start gap-1 px-1.5 py-2" style={{ background: colors.sidebar }}>
        <span className={line} style={ink} />
        <span className={line} style={ink} />
        <span className={line} style={ink} />
      </span>
      <span className="grid content-start gap-1 px-1.5 py-2" style={{ background: colors.canvas }}>
        <span className={`${line} w-3/5`} style={ink} />
        <span className={`${line} w-[85%]`} style={ink} />
        <span className="mt-1 h-2 w-4.5 justify-self-end rounded-[2px]" style={{ background: colors.messageAction }} />
      </span>
    </span>
  );
}
