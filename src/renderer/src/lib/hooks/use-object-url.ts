import { useEffect, useMemo } from 'react';
import { createObjectUrl, revokeObjectUrl } from '../files/object-url.ts';

/** An address for a file, as long as it is shown. */
export function useObjectUrl(file: Blob | null | undefined): string | null {
  const address = useMemo(() => createObjectUrl(file), [file]);
  useEffect(() => () => revokeObjectUrl(address), [address]);
  return address;
}
