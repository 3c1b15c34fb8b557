import type { ComponentProps } from 'react';
import { DisclosureSection } from '#page/components/disclosure-section.tsx';
import { cn } from '#page/lib/cn.ts';

/** One of the groups in the side panel that fold to their line. */
export const PanelGroup = ({ className, ...props }: ComponentProps<typeof DisclosureSection>) => (
  <DisclosureSection data-slot="panel-group" className={cn('border-t-0 px-2', className)} {...props} />
);
