/*
 * Lays out radio buttons as cards in a grid. The group holds the choice and shares it through
 * context, so a card belongs inside `RadioCards`; its checked and disabled looks follow data
 * attributes set by the library.
 */
import { Radio } from '@base-ui/react/radio';
import { RadioGroup } from '@base-ui/react/radio-group';
import { useId, type ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';
import type { Styled } from './styled.ts';

/** A choice between a few things that each need a sentence. */
export function RadioCards<Value extends string>({ className, ...props }: Styled<RadioGroup.Props<Value>>) {
  // A column is at least 15rem wide, or the full width where there is less. At 50rem three fit
  // (46rem with gaps), and they stretch to fill the row.
  return (
    <RadioGroup
      data-slot="radio-cards"
      className={cn('grid grid-cols-[repeat(auto-fit,minmax(min(15rem,100%),1fr))] gap-2', className)}
      {...props}
    />
  );
}

interface RadioCardProps {
  value: string;
  title: ReactNode;
  /** A figure at the title's end. */
  meta?: ReactNode;
  disabled?: boolean;
  children?: ReactNode;
}

export function RadioCard({ value, title, meta, disabled, children }: RadioCardProps) {
  // Keeps the ids apart when several cards are on the page. The title alone becomes the radio's
  // name and the children its description; `meta` is in neither.
  const id = useId();
  return (
    <Radio.Root
      data-slot="radio-card"
      value={value}
      disabled={disabled}
      aria-labelledby={`${id}-title`}
      aria-describedby={`${id}-more`}
      className={cn(
        'grid cursor-default content-start gap-0.5 rounded-md border px-3 py-2.5 text-start transition-colors select-none hover:bg-muted',
        'data-checked:border-primary data-checked:shadow-[inset_0_0_0_1px_var(--primary)] data-disabled:pointer-events-none data-disabled:opacity-50',
      )}
    >
      <span className="flex items-baseline gap-2">
        <span id={`${id}-title`} className="min-w-0 flex-1 font-medium">
          {title}
        </span>
        {meta && <bdi className="shrink-0 text-xs text-muted-foreground tabular-nums">{meta}</bdi>}
      </span>
      <span id={`${id}-more`} className="text-xs text-muted-foreground">
        {children}
      </span>
    </Radio.Root>
  );
}
