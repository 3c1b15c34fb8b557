/*
 * Draws several related destinations as one navigation entry, in a shape that depends on the
 * compact flag: a list that folds in the wide sidebar, a panel beside the icon in the slim rail.
 * Both shapes take the same props, and whether one of the group's paths shows is worked out once,
 * above them. The list ties its open state to the shown path, while the panel keeps a plain one
 * that hover, keys and a chosen link all change.
 */
import { ChevronRight } from 'lucide-react';
import { useRef, useState, type KeyboardEvent, type MouseEvent } from 'react';
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '#page/components/ui/collapsible.tsx';
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from '#page/components/ui/popover.tsx';
import { useStatePer } from '#page/lib/hooks/use-state-per.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { useShownPath, useShowsAny } from '#page/lib/pages/shown-path.ts';
import type { NavigationEntry } from '../workspaces.ts';
import { NavigationIcon } from './navigation-icon.tsx';
import { NavigationLink, navigationRow, type Destination } from './navigation-link.tsx';

interface FormProps {
  /** One of its pages shows. */
  active: boolean;
  group: NavigationEntry;
  destinations: readonly Destination[];
}

/** Related workspaces under one entry: a list that unfolds, or a panel beside the slim rail. */
export function NavigationGroup({
  compact,
  group,
  destinations,
}: Pick<FormProps, 'group' | 'destinations'> & { compact: boolean }) {
  const active = useShowsAny(destinations.map(({ path }) => path));
  // The two forms are different component types, so a change of compact mounts the other one
  // afresh and carries no open state over.
  const Form = compact ? FlyOut : Disclosure;
  return <Form active={active} group={group} destinations={destinations} />;
}

/** Entering a page opens its own group and folds the others. */
function Disclosure({ active, group, destinations }: FormProps) {
  const { t } = useTranslation();
  const [open, setOpen] = useStatePer(useShownPath(), active);
  return (
    <Collapsible open={open} onOpenChange={setOpen}>
      {/* Unfolded, it leaves it to its page to say so. */}
      <CollapsibleTrigger aria-current={(active && !open) || undefined} className={navigationRow({ form: 'wide' })}>
        <NavigationIcon {...group} />
        <span className="truncate">{t(group.label)}</span>
        <ChevronRight
          aria-hidden
          className={cn('ms-auto size-3.5 transition-[rotate]', open ? 'rotate-90' : 'turns')}
        />
      </CollapsibleTrigger>
      <CollapsibleContent>
        <ul className="ms-[0.9375rem] grid gap-0.5 border-s border-sidebar-border ps-2 pt-0.5">
          {destinations.map((destination) => (
            <li key={destination.path}>
              <NavigationLink form="wide" destination={destination} />
            </li>
          ))}
        </ul>
      </CollapsibleContent>
    </Collapsible>
  );
}

function FlyOut({ active, group, destinations }: FormProps) {
  const { t, i18n } = useTranslation();
  const [open, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const links = useRef<HTMLUListElement>(null);
  const mirrored = i18n.dir() === 'rtl';
  // The panel stands at the inline end, so the key that leads into it follows the writing
  // direction: ArrowRight goes in and ArrowLeft comes back, and under rtl the two trade places.
  const [into, back] = mirrored ? ['ArrowLeft', 'ArrowRight'] : ['ArrowRight', 'ArrowLeft'];

  const onButtonKey = (event: KeyboardEvent) => {
    if (event.key !== into && event.key !== 'ArrowDown') return;
    event.preventDefault();
    setOpen(true);
    // The links may not be in the document until React has rendered the open panel, so the focus
    // waits for the next frame. If there is no link by then, the optional calls leave the focus
    // where it was.
    requestAnimationFrame(() => links.current?.querySelector('a')?.focus());
  };
  const onPanelKey = (event: KeyboardEvent) => {
    if (event.key !== back) return;
    event.preventDefault();
    setOpen(false);
    // Closing takes away the link that had the focus, so the button gets it back and the arrow
    // keys go on working from there.
    button.current?.focus();
  };
  // A click by pointer has a detail of 1 or more, one made with Enter or Space has 0. With the
  // panel open, only the pointer's click is kept from the trigger's own toggle, so the keyboard
  // can still close it.
  const onClick = (event: MouseEvent & { preventBaseUIHandler?: () => void }) => {
    // The pointer has opened the panel on its way to this click, which must not close it again.
    if (open && event.detail > 0) event.preventBaseUIHandler?.();
  };

  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        ref={button}
        openOnHover
        delay={90}
        closeDelay={240}
        aria-label={t(group.label)}
        aria-current={active || undefined}
        className={navigationRow({ form: 'slim' })}
        onClick={onClick}
        onKeyDown={onButtonKey}
      >
        <NavigationIcon {...group} />
      </PopoverTrigger>
      <PopoverContent side="inline-end" sideOffset={0} className="w-52 gap-1 p-2" onKeyDown={onPanelKey}>
        <PopoverTitle className="px-2 py-1 text-xs text-muted-foreground">{t(group.label)}</PopoverTitle>
        <ul ref={links} className="grid gap-0.5">
          {destinations.map((destination) => (
            <li key={destination.path}>
              <NavigationLink form="flyout" destination={destination} onChoose={() => setOpen(false)} />
            </li>
          ))}
        </ul>
      </PopoverContent>
    </Popover>
  );
}
