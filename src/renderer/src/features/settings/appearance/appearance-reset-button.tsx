/*
 * Puts the look of the interface back to fixed values with one click, without asking first.
 */
import { RotateCcw } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { updateAppearance } from '#page/lib/theme/appearance.ts';
import { updateTheme } from '#page/lib/theme/theme.ts';

export function AppearanceResetButton() {
  const { t } = useTranslation();
  const reset = () => {
    updateAppearance({ font: 'inter', scale: 100, glass: true });
    // Both palettes are set, though dark mode shows only one, so a later turn to light finds
    // signal too.
    updateTheme({ mode: 'dark', light: 'signal', dark: 'signal' });
  };
  return (
    <Button variant="ghost" size="sm" className="text-muted-foreground hover:text-foreground" onClick={reset}>
      <RotateCcw aria-hidden />
      {t('preferences.reset')}
    </Button>
  );
}
