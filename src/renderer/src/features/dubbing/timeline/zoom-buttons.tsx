/*
 * Offers three buttons that ask the owner of the zoom for half of it, double it, or 1; no zoom is
 * kept here.
 */
import { Maximize2, ZoomIn, ZoomOut } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { MOST_ZOOM } from './measures.ts';

interface ZoomButtonsProps {
  zoom: number;
  onZoom: (zoom: number) => void;
}

export function ZoomButtons({ zoom, onZoom }: ZoomButtonsProps) {
  const { t } = useTranslation();
  const button = (key: PlainKey, icon: ReactNode, next: number, disabled = false) => (
    <Button
      variant="ghost"
      size="icon-sm"
      aria-label={t(key)}
      title={t(key)}
      disabled={disabled}
      className="text-muted-foreground hover:text-foreground"
      onClick={() => onZoom(next)}
    >
      {icon}
    </Button>
  );
  // The ends are found by equality, so `zoom` has to be one of 1, 2, 4, 8 and 16. From 3, doubling
  // would give 6, 12 and 24 and pass `MOST_ZOOM` without disabling the button.
  return (
    <>
      {button('trimmer.zoom_out', <ZoomOut aria-hidden />, zoom / 2, zoom === 1)}
      {button('trimmer.zoom_in', <ZoomIn aria-hidden />, zoom * 2, zoom === MOST_ZOOM)}
      {button('trimmer.fit_all', <Maximize2 aria-hidden />, 1)}
    </>
  );
}
