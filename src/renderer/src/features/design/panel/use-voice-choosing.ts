import { useState } from 'react';
import type { PanelView } from '#page/components/workspace/panel-tabs.tsx';

/** Leads to the saved designs from elsewhere on the page, wherever the panel stands and however it is folded. */
export function useVoiceChoosing() {
  const [collapsed, setCollapsed] = useState(false);
  const [view, setView] = useState<PanelView>('controls');
  const [open, setOpen] = useState(false);
  const [wanted, setWanted] = useState(0);
  return {
    choose: () => {
      setCollapsed(false);
      setView('controls');
      setOpen(true);
      setWanted(wanted + 1);
    },
    panel: { collapsed, onCollapsedChange: setCollapsed, view, onViewChange: setView },
    section: { open, onToggle: setOpen, wanted },
  };
}

export type VoiceChoosing = ReturnType<typeof useVoiceChoosing>;
