/*
 * Draws the search field of the palette and the rows that match, and runs the chosen one. Commands
 * come from the workspace sources and from the studio's own list; they are filtered by the query
 * and cut to a fixed number of rows. The query and the index of the active row live in one state,
 * so typing sets a new query and returns to the first row in one step. Focus stays in the search
 * field, which handles the keys and names the active row by its element id.
 */
import { Fragment, useState, type KeyboardEvent } from 'react';
import {
  CommandCaption,
  CommandList,
  CommandNone,
  CommandOption,
  CommandSearch,
} from '#page/components/ui/command.tsx';
import { DialogTitle } from '#page/components/ui/dialog.tsx';
import { Kbd } from '#page/components/ui/kbd.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { isImeComposing } from '#page/lib/ime.ts';
import type { UsePaletteCommands } from '#page/lib/palette-command.ts';
import { closePalette } from '#page/lib/palette-state.ts';
import { commandMatches } from './match.ts';
import { usePaletteCommands } from './use-palette-commands.ts';
import { useSourceCommands } from './use-source-commands.tsx';

/**
 * The cut comes after the filter, so a row left out of a long list appears once the query is
 * narrower.
 */
const MOST_ROWS = 30;
const LIST = 'command-results';
/**
 * The rows, the field's activeId and the scrolling in move all rely on this same id.
 */
const elementId = (id: string) => `command-${id}`;

export function CommandPanel({ sources }: { sources: readonly UsePaletteCommands[] }) {
  const { t } = useTranslation();
  /** What is looked for, and the row that Enter takes. */
  const [{ query, at }, setSearch] = useState({ query: '', at: 0 });
  // The collectors have to be rendered below: they call the sources, and without them the brought
  // commands stay empty.
  const { collectors, commands: brought } = useSourceCommands(sources);
  const { commands, settings } = usePaletteCommands(brought);
  // A query of nothing but spaces counts as empty and leaves the settings out. Filtering keeps the
  // order, so rows of one group stay adjacent and each group gets a single caption.
  const found = (query.trim() ? [...commands, ...settings] : commands)
    .filter((command) => commandMatches(command, query))
    .slice(0, MOST_ROWS);
  // Undefined when nothing matches, or when the list has become shorter than the index; run then
  // does nothing either.
  const active = found[at];

  const run = (index: number) => {
    const command = found[index];
    if (!command) return;
    // The palette closes before the command starts, so one that opens a page or a dialog doesn't
    // have the palette in front of it.
    closePalette('commands');
    runRendererTask(`Command palette: ${command.id}`, command.run);
  };
  const move = (step: number) => {
    // Wraps at both ends. With 5 rows, up from row 0 gives (0 - 1 + 5) % 5 = 4, and down from row
    // 4 gives 10 % 5 = 0. The lower bound of 1 avoids a remainder by zero, which would store NaN
    // as the index.
    const next = (at + step + found.length) % Math.max(1, found.length);
    setSearch({ query, at: next });
    document.getElementById(elementId(found[next]?.id ?? ''))?.scrollIntoView({ block: 'nearest' });
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // While an input method is composing, Enter and the arrows belong to its list of candidates.
    if (isImeComposing(event)) return;
    if (event.key === 'ArrowDown') move(1);
    else if (event.key === 'ArrowUp') move(-1);
    else if (event.key === 'Enter') run(at);
    else return;
    // Reached only by the three handled keys: the arrows would otherwise move the caret. All
    // others return earlier and keep their normal effect in the field.
    event.preventDefault();
  };

  return (
    <>
      {collectors}
      <DialogTitle className="sr-only">{t('preferences.search')}</DialogTitle>
      <CommandSearch
        controls={LIST}
        activeId={active && elementId(active.id)}
        aria-label={t('preferences.search')}
        placeholder={t('preferences.search')}
        value={query}
        onChange={({ target }) => setSearch({ query: target.value, at: 0 })}
        onKeyDown={onKeyDown}
      />
      <CommandList id={LIST} hidden={found.length === 0} aria-label={t('preferences.search')}>
        {found.map((command, index) => (
          <Fragment key={command.id}>
            {command.group !== found[index - 1]?.group && <CommandCaption>{command.group}</CommandCaption>}
            <CommandOption
              id={elementId(command.id)}
              active={index === at}
              onMouseMove={() => index !== at && setSearch({ query, at: index })}
              onClick={() => run(index)}
            >
              <command.icon aria-hidden />
              <span dir="auto" title={command.label} className="min-w-0 flex-1 truncate text-page-start">
                {command.label}
              </span>
              {command.detail && (
                <span className="shrink-0 text-xs text-muted-foreground tabular-nums">{command.detail}</span>
              )}
              {command.shortcut && <Kbd dir="ltr">{command.shortcut}</Kbd>}
            </CommandOption>
          </Fragment>
        ))}
      </CommandList>
      {found.length === 0 && <CommandNone>{t('preferences.no_matches')}</CommandNone>}
    </>
  );
}
