import type { Ref } from 'react';

interface FileChooserProps {
  /** Pressed by whatever button asks for a file. */
  ref: Ref<HTMLInputElement>;
  accept: string;
  label: string;
  /** Several can be chosen at once. */
  multiple?: boolean;
  onFile: (first: File, all: readonly File[]) => void;
}

/** The system's dialog for files. It shows nothing itself. */
export const FileChooser = ({ ref, accept, label, multiple, onFile }: FileChooserProps) => (
  <input
    ref={ref}
    type="file"
    hidden
    accept={accept}
    multiple={multiple}
    aria-label={label}
    onChange={({ currentTarget }) => {
      const files = [...(currentTarget.files ?? [])];
      // The same file can be chosen again.
      currentTarget.value = '';
      if (files[0]) onFile(files[0], files);
    }}
  />
);
