import { useState, type DragEvent } from 'react';

const carriesFiles = ({ dataTransfer }: DragEvent) => dataTransfer.types.includes('Files');

/** Makes an element take what is dropped on it, most often the first file alone; `over` while one is held above it. */
export function useFileDrop(onFile: (first: File, all: readonly File[]) => void) {
  const [over, setOver] = useState(false);
  const accept = (event: DragEvent) => {
    if (!carriesFiles(event)) return;
    event.preventDefault();
    setOver(true);
  };
  return {
    over,
    dropProps: {
      // The last thing before a drop may be a step onto a child: no further "over" comes then.
      onDragEnter: accept,
      onDragOver: accept,
      onDragLeave: (event: DragEvent) => {
        // Over a child it is still over the element.
        if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setOver(false);
      },
      onDrop: (event: DragEvent) => {
        if (!carriesFiles(event)) return;
        event.preventDefault();
        setOver(false);
        const files = [...event.dataTransfer.files];
        if (files[0]) onFile(files[0], files);
      },
    },
  };
}
