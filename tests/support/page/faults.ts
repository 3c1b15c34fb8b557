const PRINTED = '[Ondrelle UI]';
const faults: string[] = [];

/** Notes what the page prints about faults which nothing has caught. */
export function watchFaults(): void {
  const print = console.error;
  console.error = (...said: unknown[]) => {
    if (said[0] === PRINTED) faults.push(said.slice(1).map(String).join(' '));
    print(...said);
  };
}

/** What went wrong without being caught. A test fails by any such fault that it doesn't take from here. */
export const takeFaults = (): string[] => faults.splice(0);
