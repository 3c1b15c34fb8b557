let controller: AbortController | null = null;

/** Ends the one step that may run; null while none does. */
export const stepController = (): AbortController | null => controller;

export function setStepController(next: AbortController | null): void {
  controller = next;
}

export const stepRunning = (): boolean => controller !== null;
