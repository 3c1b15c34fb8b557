export interface ReferenceTranscript {
  state: 'idle' | 'busy' | 'ready' | 'unavailable' | 'failed';
  /** The speech-to-text model that the backend would install. */
  recommended: { repo_id: string; label: string; size_gb: number } | null;
  retry: () => void;
}

/** Writes down what a fresh reference clip says; `skip` where the engine keeps only a part of it. */
export function useReferenceTranscript(_file: File | null, _skip = false): ReferenceTranscript {
  return { state: 'idle', recommended: null, retry: () => undefined };
}
