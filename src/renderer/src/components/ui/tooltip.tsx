/*
 * Mounts the Base UI tooltip late, for a trigger element that is already on the page. Tooltip
 * shares one Hint through context; TooltipTrigger draws the element and calls wake with it at the
 * first pointer entry or focus. TooltipContent then mounts the library's parts, whose trigger is
 * rendered by Stand, a component without DOM of its own that puts the library's handlers into the
 * ears ref. From then on the drawn trigger forwards its events through ears. Nothing sets awake
 * back to null, so the parts stay mounted after the hint closes.
 */
import { Tooltip as BaseTooltip } from '@base-ui/react/tooltip';
import { mergeProps } from '@base-ui/react/merge-props';
import { useRender } from '@base-ui/react/use-render';
import {
  createContext,
  use,
  useId,
  useImperativeHandle,
  useRef,
  useState,
  type FocusEvent,
  type PointerEvent,
  type ReactNode,
  type Ref,
  type RefObject,
  type SyntheticEvent,
} from 'react';
import { flushSync } from 'react-dom';
import { cn } from '#page/lib/cn.ts';
import { floatIn } from './float.ts';
import type { Styled } from './styled.ts';

type RootProps = Pick<BaseTooltip.Root.Props, 'disabled' | 'onOpenChange'>;

interface Awake {
  trigger: HTMLElement;
  /** The focus came before the hint could hear of it. */
  focused: boolean;
}

interface Hint {
  root: RootProps;
  /**
   * Filled by Stand and read by TooltipTrigger. As a ref it can take new handlers without drawing
   * the trigger again.
   */
  ears: RefObject<Ears | null>;
  awake: Awake | null;
  wake: (awake: Awake) => void;
}

const HintContext = createContext<Hint | null>(null);

function useHint() {
  const hint = use(HintContext);
  if (!hint) throw new Error('The parts of a tooltip stand inside a Tooltip.');
  return hint;
}

/**
 * A page has dozens of hints and shows one at a time. The library's parts cost more than the button they explain, so
 * they are mounted when the pointer or the focus first reaches it.
 */
export function Tooltip({ children, ...root }: RootProps & { children: ReactNode }) {
  const ears = useRef<Ears>(null);
  const [awake, wake] = useState<Awake | null>(null);
  return <HintContext value={{ root, ears, awake, wake }}>{children}</HintContext>;
}

/** What the library's trigger listens to. */
const HEARD = [
  'onPointerEnter',
  'onPointerDown',
  'onMouseMove',
  'onMouseOver',
  'onMouseLeave',
  'onFocus',
  'onBlur',
  'onKeyDown',
  'onClick',
] as const;
type Ears = { [name in (typeof HEARD)[number]]?: (event: SyntheticEvent) => void };

export function TooltipTrigger({ render, ...props }: useRender.ComponentProps<'button'>) {
  const { root, ears, awake, wake } = useHint();
  const id = useId();
  const hear: Ears = {};
  // Each handler looks into ears when its event comes, so it finds those of the latest render.
  // Spread last into own, they replace the two waking handlers below, which act only until the
  // first wake.
  if (awake) for (const name of HEARD) hear[name] = (event) => ears.current?.[name]?.(event);
  const own = {
    id,
    'data-slot': 'tooltip-trigger',
    onPointerEnter(event: PointerEvent<HTMLElement>) {
      const trigger = event.currentTarget;
      // At once: the library's own listener has to be there for the mouse event that follows.
      flushSync(() => wake({ trigger, focused: false }));
      // Stand has been mounted by the flush, so ears is filled and the library also gets the event
      // that woke it.
      ears.current?.onPointerEnter?.(event);
    },
    onFocus(event: FocusEvent<HTMLElement>) {
      // The library's trigger mounts too late for this focus, so it is remembered here and becomes
      // defaultOpen. A disabled tooltip, or a focus that the browser wouldn't mark, wakes the
      // parts but opens nothing.
      wake({ trigger: event.currentTarget, focused: !root.disabled && event.target.matches(':focus-visible') });
    },
    ...hear,
  };
  // The caller's handlers run along with these, while an id of the caller's replaces the generated
  // one. TooltipContent reads the id from the element, so it follows either.
  return useRender({ defaultTagName: 'button', render, props: mergeProps<'button'>(own, props) });
}

/** Lets the library's trigger work on an element that is there already. */
function Stand({
  ref,
  trigger,
  ears,
  ...heard
}: Ears & { ref?: Ref<HTMLElement>; trigger: HTMLElement; ears: RefObject<Ears | null> }) {
  // Gives the library the drawn trigger as its element, although nothing is rendered here.
  useImperativeHandle(ref, () => trigger, [trigger]);
  // Without a dependency list the handlers are stored anew after each render. Unmounting sets ears
  // to null, which the optional calls in TooltipTrigger allow for.
  useImperativeHandle(ears, () => heard);
  return null;
}

type Placement = Pick<BaseTooltip.Positioner.Props, 'side' | 'sideOffset' | 'align' | 'alignOffset' | 'anchor'>;

export function TooltipContent({
  className,
  children,
  surface = 'contrast',
  side = 'top',
  sideOffset = 4,
  align = 'center',
  alignOffset = 0,
  anchor,
  showArrow = true,
  ...props
}: Styled<BaseTooltip.Popup.Props> & Placement & { surface?: 'contrast' | 'theme'; showArrow?: boolean }) {
  const { root, ears, awake } = useHint();
  if (!awake) return null;
  const { trigger, focused } = awake;
  const contrast = surface === 'contrast';
  return (
    <BaseTooltip.Root
      key={trigger.id}
      defaultOpen={focused}
      defaultTriggerId={trigger.id}
      {...root}
      onOpenChange={(open, details) => {
        // Escape closes what the hint stands on too: nobody should have to press twice because of a hint.
        if (details.reason === 'escape-key') details.allowPropagation();
        root.onOpenChange?.(open, details);
      }}
    >
      <BaseTooltip.Trigger id={trigger.id} render={<Stand trigger={trigger} ears={ears} />} />
      <BaseTooltip.Portal>
        <BaseTooltip.Positioner
          className="z-50"
          side={side}
          sideOffset={sideOffset}
          align={align}
          alignOffset={alignOffset}
          anchor={anchor}
        >
          <BaseTooltip.Popup
            data-slot="tooltip-content"
            className={cn(
              'w-fit max-w-80 rounded-sm px-2.5 py-1.5 text-xs text-balance',
              floatIn,
              contrast ? 'bg-foreground text-background' : 'bg-popover text-popover-foreground shadow-lg',
              className,
            )}
            {...props}
          >
            {children}
            {showArrow && (
              <BaseTooltip.Arrow
                data-slot="tooltip-arrow"
                className={cn(
                  'size-2 rotate-45 rounded-[1px] data-[side=bottom]:-top-[2.5px] data-[side=inline-end]:-start-[2.5px] data-[side=inline-start]:-end-[2.5px] data-[side=left]:-right-[2.5px] data-[side=right]:-left-[2.5px] data-[side=top]:-bottom-[2.5px]',
                  contrast ? 'bg-foreground' : 'bg-popover',
                )}
              />
            )}
          </BaseTooltip.Popup>
        </BaseTooltip.Positioner>
      </BaseTooltip.Portal>
    </BaseTooltip.Root>
  );
}
