import type { Ref } from 'react';

interface FileChooserProps {
  /** Pressed by whatever button asks for a file. */
  ref: Ref<HTMLInputElement>;
  accept: string;
  label: string;
  onFile: (file: File) => void;
}

/** The system's dialog for one file. It shows nothing itself. */
export const FileChooser = ({ ref, accept, label, onFile }: FileChooserProps) => (
  <input
    ref={ref}
    type="file"
    hidden
    accept={accept}
    aria-label={label}
    onChange={({ currentTarget }) => {
      const [file] = currentTarget.files ?? [];
      // The same file can be chosen again.
      currentTarget.value = '';
      if (file) onFile(file);
    }}
  />
);
