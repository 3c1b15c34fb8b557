import { Tooltip as BaseTooltip } from '@base-ui/react/tooltip';
import { cn } from '#page/lib/cn.ts';
import { floatIn } from './float.ts';
import type { Styled } from './styled.ts';

export function TooltipProvider({ delay = 0, ...props }: BaseTooltip.Provider.Props) {
  return <BaseTooltip.Provider delay={delay} {...props} />;
}

/** Escape closes what it stands on too: nobody should have to press twice because of a hint. */
export function Tooltip({ onOpenChange, ...props }: BaseTooltip.Root.Props) {
  return (
    <BaseTooltip.Root
      onOpenChange={(open, details) => {
        if (details.reason === 'escape-key') details.allowPropagation();
        onOpenChange?.(open, details);
      }}
      {...props}
    />
  );
}

export function TooltipTrigger(props: BaseTooltip.Trigger.Props) {
  return <BaseTooltip.Trigger data-slot="tooltip-trigger" {...props} />;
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
  const contrast = surface === 'contrast';
  return (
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
  );
}
