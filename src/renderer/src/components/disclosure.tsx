import { ChevronRight } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { Button, type ButtonProps } from './ui/button.tsx';
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from './ui/collapsible.tsx';

interface DisclosureProps extends Pick<ComponentProps<typeof Collapsible>, 'open' | 'onOpenChange'> {
  label: ReactNode;
  size?: ButtonProps['size'];
  /** Of what unfolds. */
  className?: string;
  children: ReactNode;
}

/** A quiet line that unfolds what few people need. */
export function Disclosure({ label, size = 'sm', className, children, ...props }: DisclosureProps) {
  return (
    <Collapsible {...props}>
      <CollapsibleTrigger
        render={
          <Button
            variant="ghost"
            size={size}
            className="group flush-start text-muted-foreground hover:text-foreground aria-expanded:bg-transparent"
          />
        }
      >
        <ChevronRight
          aria-hidden
          className="turns transition-transform group-data-panel-open:rotate-90 rtl:group-data-panel-open:-rotate-90"
        />
        {label}
      </CollapsibleTrigger>
      <CollapsibleContent className={className}>{children}</CollapsibleContent>
    </Collapsible>
  );
}
