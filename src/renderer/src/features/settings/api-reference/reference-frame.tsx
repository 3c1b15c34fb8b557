import { useCallback } from 'react';
import { useTranslation } from '#page/i18n/index.ts';

/** The frame carries what it is to show. */
export interface ReferenceFrameElement extends HTMLIFrameElement {
  description?: Record<string, unknown>;
}

/**
 * The viewer is larger than the studio and writes into its page's address. In a document of its own it does so there, and
 * all that it holds goes with it.
 */
export function ReferenceFrame({ description }: { description: Record<string, unknown> }) {
  const { t } = useTranslation();
  const carry = useCallback(
    (frame: ReferenceFrameElement | null) => {
      if (frame) frame.description = description;
    },
    [description],
  );
  return (
    // Drawn smaller, the viewer's letters are as large as the studio's, and its list has room beside the text.
    <div className="relative min-h-0 flex-1 overflow-clip">
      <iframe
        ref={carry}
        src="/"
        title={t('openapi.title')}
        className="absolute top-0 left-0 size-[calc(100%/0.875)] origin-top-left scale-[0.875]"
      />
    </div>
  );
}
