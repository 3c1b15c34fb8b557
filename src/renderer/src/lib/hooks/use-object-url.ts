import { useLayoutEffect, useState } from 'react';
import { createObjectUrl, revokeObjectUrl } from '../files/object-url.ts';

/** An address for a file, as long as it is shown. One that was hidden meanwhile gets another. */
export function useObjectUrl(file: Blob | null | undefined): string | null {
  const [made, setMade] = useState<{ file: Blob; address: string | null }>();
  useLayoutEffect(() => {
    if (!file) return;
    const address = createObjectUrl(file);
    // oxlint-disable-next-line react/set-state-in-effect -- only effects are told that what was hidden shows again
    setMade({ file, address });
    return () => {
      revokeObjectUrl(address);
      setMade(undefined);
    };
  }, [file]);
  return made && made.file === file ? made.address : null;
}
