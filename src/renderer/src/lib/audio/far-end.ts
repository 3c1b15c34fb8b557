type FarEndListener = (frame: Float32Array) => void;

const listeners = new Set<FarEndListener>();

/** Hands on one frame of what the page is playing: mono, 16 kHz. */
export function publishFarEnd(frame: Float32Array) {
  for (const listener of listeners) {
    try {
      listener(frame);
    } catch {
      // A listener that fails must not cost the others their frame.
    }
  }
}

export function subscribeFarEnd(listener: FarEndListener) {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}
