/*
 * Shows a dialog with the keyboard shortcuts, grouped into sections. The first section holds the
 * keys that work everywhere; the others follow the order of the workspaces and take their rows
 * from workspaceKeys. The dialog only displays the keys and binds none of them, so a row written
 * out by hand here has to be kept in step with the code that handles the key.
 */
import { Keyboard } from 'lucide-react';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#page/components/ui/dialog.tsx';
import { Kbd, KbdGroup } from '#page/components/ui/kbd.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { shortcuts, shownKey, type Shortcut } from '#page/lib/shortcuts.ts';
import { workspaces } from '../workspaces.ts';
import { workspaceKeys } from './workspace-keys.ts';

/**
 * Each label is both the translation key and the React key of its row, so it may occur only once
 * within a section.
 */
const GLOBAL: readonly Shortcut[] = [
  shortcuts.search,
  shortcuts.settings,
  { keys: ['Mod', '+ / −'], label: 'preferences.ui_scale' },
  shortcuts.cheatsheet,
  { keys: ['Esc'], label: 'keyboard.nav_closeModal' },
];

interface KeyboardCheatsheetProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** Every key there is: those that work everywhere, and those of each workspace. */
export function KeyboardCheatsheet({ open, onOpenChange }: KeyboardCheatsheetProps) {
  const { t } = useTranslation();
  const sections = [
    { title: t('keyboard.nav'), rows: GLOBAL },
    ...workspaces.flatMap(({ path, title }) => {
      // A workspace without an entry adds no section, so no heading stands without rows: /clone
      // brings one row, / brings nothing.
      const own = workspaceKeys[path];
      return own ? [{ title: t(title), rows: own }] : [];
    }),
  ];
  // The footer's translation carries numbered tags; the replacement strips them and keeps the
  // words between, so "<1>Esc</1>" reads "Esc".
  return (
    <Dialog open={open} onOpenChange={(next) => onOpenChange(next)}>
      <DialogContent className="sm:max-w-xl">
        <DialogHeader>
          <DialogTitle className="flex items-center gap-2">
            <Keyboard aria-hidden className="text-icon-muted" />
            {t('keyboard.title')}
          </DialogTitle>
        </DialogHeader>
        <div className="grid gap-x-8 gap-y-5 sm:grid-cols-2">
          {sections.map(({ title, rows }) => (
            <section key={title} aria-label={title}>
              <h3 className="pb-1 text-xs text-muted-foreground">{title}</h3>
              <ul>
                {rows.map(({ keys, label }) => (
                  <li key={label} className="flex min-h-8 items-center justify-between gap-4">
                    {t(label)}
                    <KbdGroup>
                      {keys.map((key) => (
                        <Kbd key={key}>{shownKey(key)}</Kbd>
                      ))}
                    </KbdGroup>
                  </li>
                ))}
              </ul>
            </section>
          ))}
        </div>
        <p className="text-xs text-muted-foreground">{t('keyboard.footer').replace(/<\/?1>/g, '')}</p>
      </DialogContent>
    </Dialog>
  );
}
