/*
 * Lays out a check mark, a title with a smaller line beneath and a button, and leaves all state
 * and decisions to the caller.
 */
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';

interface StatementProps {
  title: string;
  /**
   * Drawn inside a paragraph, so only text and inline elements fit here.
   */
  children: ReactNode;
  /** Takes it back. */
  action: ButtonProps;
}

/** Something that holds for a voice, and since when or what for. */
export function Statement({ title, children, action }: StatementProps) {
  // The action is spread last: its children are the button's text, and a className in it would
  // replace the one given here, not add to it.
  return (
    <div className="grid grid-cols-[auto_minmax(0,1fr)_auto] items-start gap-x-2.5">
      <Check aria-hidden className="mt-0.5 size-4 text-success" />
      <div className="grid gap-0.5">
        <p className="font-medium">{title}</p>
        <p className="text-xs text-muted-foreground">{children}</p>
      </div>
      <Button
        variant="ghost"
        size="sm"
        className="flush-end -mt-1 text-muted-foreground hover:text-foreground"
        {...action}
      />
    </div>
  );
}
