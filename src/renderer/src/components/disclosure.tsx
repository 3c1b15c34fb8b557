import { ChevronRight } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';
import { Button, type ButtonProps } from './ui/button.tsx';
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from './ui/collapsible.tsx';

type CollapsibleProps = Pick<ComponentProps<typeof Collapsible>, 'open' | 'defaultOpen' | 'onOpenChange' | 'disabled'>;

interface DisclosureProps extends CollapsibleProps {
  label: ReactNode;
  /** Places the line among other things in a row; what unfolds comes below that row. */
  row?: (line: ReactNode) => ReactNode;
  size?: ButtonProps['size'];
  /** What unfolds goes on while it is closed, such as a half-filled form. */
  keepMounted?: boolean;
  /** Of what unfolds. */
  className?: string;
  children: ReactNode;
}

/** A quiet line that unfolds what few people need. */
export function Disclosure({ label, row, size = 'sm', keepMounted, className, children, ...props }: DisclosureProps) {
  const line = (
    <CollapsibleTrigger
      render={
        <Button
          variant="ghost"
          size={size}
          className={cn(
            'group h-auto max-w-full py-1 text-start whitespace-normal text-muted-foreground hover:text-foreground aria-expanded:bg-transparent',
            !row && 'flush-start',
          )}
        />
      }
    >
      <ChevronRight
        aria-hidden
        className="turns transition-transform group-data-panel-open:rotate-90 rtl:group-data-panel-open:-rotate-90"
      />
      {label}
    </CollapsibleTrigger>
  );
  return (
    <Collapsible {...props}>
      {row ? row(line) : line}
      <CollapsibleContent keepMounted={keepMounted} className={className}>
        {children}
      </CollapsibleContent>
    </Collapsible>
  );
}
