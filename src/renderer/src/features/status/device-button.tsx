/*
 * A button that shows the device's state and opens a popover with its panel. All it displays comes
 * from the device passed in; its only own state is whether the popover is open, which the panel is
 * told too.
 */
import { Cpu } from 'lucide-react';
import { useState, type RefObject } from 'react';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/ui/popover.tsx';
import { DevicePanel, type DeviceState } from './device-panel.tsx';
import { HintedButton } from './hinted-button.tsx';
import { StateMark } from './state-mark.tsx';

interface DeviceButtonProps {
  device: DeviceState;
  /**
   * Leaves only the icon and its mark. The name and stage are still in the button's label.
   */
  compact?: boolean;
  /** What the panel opens beside; without it, the button. */
  anchor: RefObject<Element | null> | undefined;
}

/** Says where speech is made and whether all is well there; opens what that machine does. */
export function DeviceButton({ device, compact = false, anchor }: DeviceButtonProps) {
  // Held here because both the popover and DevicePanel need it. The visible stage line depends on
  // the tone instead: it is left out while that is ready.
  const [open, setOpen] = useState(false);
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger render={<HintedButton label={`${device.label}: ${device.stage}`} slim={compact} />}>
        <span className="relative">
          <Cpu aria-hidden className="text-icon-muted" />
          <StateMark
            tone={device.tone}
            className="absolute -end-1 -bottom-0.5 box-content rounded-full bg-sidebar p-0.5"
          />
        </span>
        {!compact && (
          <output className="grid min-w-0 flex-1">
            <span className="truncate">{device.label}</span>
            {device.tone !== 'ready' && <span className="truncate text-xs text-muted-foreground">{device.stage}</span>}
          </output>
        )}
      </PopoverTrigger>
      <PopoverContent anchor={anchor} side="inline-end" align="end" aria-label={device.label} className="w-80">
        <DevicePanel device={device} open={open} />
      </PopoverContent>
    </Popover>
  );
}
