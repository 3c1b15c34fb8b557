/*
 * Wraps content in a folding part with a line above it and an optional number beside its title.
 * The props for the open state go straight to Disclosure, so a caller can control it or only set
 * how it starts.
 */
import type { ComponentProps, ReactNode } from 'react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { Badge } from '#page/components/ui/badge.tsx';

interface LicenceSectionProps extends Pick<ComponentProps<typeof Disclosure>, 'open' | 'defaultOpen' | 'onOpenChange'> {
  title: string;
  /**
   * Left out, no badge shows; 0 would still show one.
   */
  count?: number;
  children: ReactNode;
}

/** A part of the terms that few people need to see. */
export const LicenceSection = ({ title, count, children, ...props }: LicenceSectionProps) => (
  <div className="border-t py-0.5">
    <Disclosure
      label={
        <>
          <span className="truncate">{title}</span>
          {count !== undefined && <Badge variant="secondary">{count}</Badge>}
        </>
      }
      className="ps-5"
      {...props}
    >
      <div className="grid gap-3 pt-1 pb-3">{children}</div>
    </Disclosure>
  </div>
);
