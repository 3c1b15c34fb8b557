/*
 * Puts a searchable language list into a popover behind a button that shows the current choice.
 * Only the open state and a count of openings live here; query, highlight and folding belong to
 * LanguageMenuPanel, which is keyed by that count. A choice goes from the panel to onChange, and
 * then the popover closes. The button also copes with a value that is disabled or missing among
 * the options.
 */
import { ChevronDown } from 'lucide-react';
import { useId, useRef, useState, type KeyboardEvent, type ReactNode } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/ui/popover.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import type { LanguageOption } from '#page/lib/languages/language-options.ts';
import type { StoredKey } from '#page/lib/storage/stored-keys.ts';
import { LanguageMenuPanel } from './language-menu-panel.tsx';

export interface LanguageMenuProps {
  value: string;
  options: readonly LanguageOption[];
  onChange: (value: string) => void;
  ariaLabel: string;
  disabled?: boolean;
  buttonClassName?: string | undefined;
  renderOption?: (option: LanguageOption) => ReactNode;
  /**
   * Gets undefined when the value is not among the options; the default then shows the value
   * itself.
   */
  renderValue?: (option: LanguageOption | undefined) => ReactNode;
  header?: ReactNode;
  footer?: ReactNode;
  /** Heads and describes the languages that can't be chosen. */
  unavailableLabel?: string;
  /** Where recent choices are kept; without it there are none. */
  recentsKey?: StoredKey | '';
}

/** A button with the current language that opens a searched list of languages. */
export function LanguageMenu({
  value,
  options,
  onChange,
  ariaLabel,
  disabled = false,
  buttonClassName,
  renderOption = ({ label }) => label,
  renderValue = (option) => option?.label ?? value,
  header,
  footer,
  unavailableLabel,
  recentsKey = '',
}: LanguageMenuProps) {
  const { t } = useTranslation();
  const [open, setOpen] = useState(false);
  // Each opening starts afresh, also while the last one still fades.
  const [opening, setOpening] = useState(0);
  // The panel attaches this to its search field, and the popover puts the focus there when it
  // opens.
  const search = useRef<HTMLInputElement>(null);
  const descriptionId = useId();
  const current = options.find((option) => option.value === value);

  // A menu that is disabled while open closes during this render; otherwise its list would stay up
  // and could still be used. The next pass finds open false, so this doesn't repeat.
  if (open && disabled) setOpen(false);

  const change = (next: boolean) => {
    // Only an opening raises the count. After the second one the key is 2 and stays 2 while the
    // popover closes, so the fading panel keeps its content; the third mounts a new panel under 3.
    if (next) setOpening(opening + 1);
    setOpen(next && !disabled);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // Both vertical arrows open the menu from the button, and preventDefault keeps them from
    // scrolling the page. Other keys are left to the trigger.
    if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return;
    event.preventDefault();
    change(true);
  };

  return (
    <Popover open={open} onOpenChange={change}>
      <PopoverTrigger
        disabled={disabled}
        aria-label={`${ariaLabel}: ${current?.label ?? value}`}
        aria-describedby={current?.disabled ? descriptionId : undefined}
        onKeyDown={onKeyDown}
        render={
          <Button data-picker variant="outline" className={cn('min-w-0 justify-start px-2.5', buttonClassName)} />
        }
      >
        {renderValue(current)}
        <ChevronDown className="ms-auto size-3.5 text-icon-muted" />
      </PopoverTrigger>
      {current?.disabled && (
        <span id={descriptionId} hidden>
          {t('languagePicker.chooseSupported')}
        </span>
      )}
      <PopoverContent
        aria-label={ariaLabel}
        initialFocus={search}
        collisionPadding={12}
        className="flex max-h-[min(440px,var(--available-height))] w-[min(640px,calc(100vw-24px))] max-w-none flex-col gap-0 overflow-hidden p-0"
      >
        <LanguageMenuPanel
          key={opening}
          value={value}
          options={options}
          ariaLabel={ariaLabel}
          renderOption={renderOption}
          header={header}
          footer={footer}
          unavailableLabel={unavailableLabel ?? t('languagePicker.unavailable')}
          recentsKey={recentsKey}
          searchRef={search}
          onChoose={(chosen) => {
            // Called even if the chosen language is the current one, since the panel doesn't
            // compare them.
            onChange(chosen);
            change(false);
          }}
        />
      </PopoverContent>
    </Popover>
  );
}
