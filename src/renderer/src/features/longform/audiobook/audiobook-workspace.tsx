import { useRef } from 'react';
import type { BusyPanelProps } from '../shared/panel-props.ts';
import { Manuscript } from './manuscript.tsx';

export function AudiobookWorkspace({ disabled }: BusyPanelProps) {
  const field = useRef<HTMLTextAreaElement>(null);
  return <Manuscript field={field} disabled={disabled} />;
}
