import { useEffect, useState } from 'react';
import { getBridge } from '../bridge.ts';

/** Whether there is a cloud to have an account at, which follows from the build; false until the host has answered. */
export function useAccountOffered(): boolean {
  const [isOffered, setOffered] = useState(false);
  useEffect(() => {
    getBridge()
      ?.account.get()
      .then(
        ({ available }) => setOffered(available),
        () => {},
      );
  }, []);
  return isOffered;
}
