let controller: AbortController | null = null;
let isElsewhere = false;

/** Ends the one step that may run here; null while none does. */
export const stepController = (): AbortController | null => controller;

export function setStepController(next: AbortController | null): void {
  controller = next;
}

/** Whether another window has a step at work on the same dub. */
export const stepElsewhere = (): boolean => isElsewhere;

export function setStepElsewhere(next: boolean): void {
  isElsewhere = next;
}

export const stepRunning = (): boolean => controller !== null || isElsewhere;
