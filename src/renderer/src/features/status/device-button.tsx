import { Cpu } from 'lucide-react';
import { useState } from 'react';
import { listRow } from '#page/components/ui/list-row.ts';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/ui/popover.tsx';
import { cn } from '#page/lib/cn.ts';
import { DevicePanel, type DeviceState } from './device-panel.tsx';
import { StateMark } from './state-mark.tsx';

/** Of the slim navigation. */
export const railButton = cn(listRow, 'size-8 min-h-0 justify-center px-0 before:hidden');

/** Says where speech is made and whether all is well there; opens what that machine does. */
export function DeviceButton({ device, compact = false }: { device: DeviceState; compact?: boolean }) {
  const [open, setOpen] = useState(false);
  const name = `${device.label}: ${device.stage}`;
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        aria-label={name}
        title={name}
        className={compact ? railButton : cn(listRow, 'min-h-8 min-w-0 flex-1')}
      >
        <span className="relative">
          <Cpu aria-hidden className="text-icon-muted" />
          <StateMark
            tone={device.tone}
            className="absolute -end-1 -bottom-0.5 box-content border-2 border-sidebar bg-clip-content"
          />
        </span>
        {!compact && <output className="truncate">{device.label}</output>}
      </PopoverTrigger>
      <PopoverContent side="inline-end" align="end" sideOffset={14} aria-label={device.label} className="w-80">
        <DevicePanel device={device} open={open} />
      </PopoverContent>
    </Popover>
  );
}
