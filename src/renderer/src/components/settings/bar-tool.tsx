import type { ReactNode } from 'react';
import type { ButtonProps } from '#page/components/ui/button.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';

/** A tool of the bar above a page that scrolls by itself. Where that is narrow (`@container/bar`) its icon has to do. */
export const BarTool = ({
  label,
  icon,
  ...props
}: Omit<ButtonProps, 'children'> & { label: string; icon: ReactNode }) => (
  <IconTool size="sm" label={label} {...props}>
    {icon}
    <span aria-hidden className="hidden @4xl/bar:inline">
      {label}
    </span>
  </IconTool>
);
