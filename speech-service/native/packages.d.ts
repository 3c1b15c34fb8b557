/**
 * Tells the compiler the shapes of a native speech library that recognises, speaks, tells speakers
 * apart and measures voices. Configurations and requests are typed as plain objects, so a misspelt
 * or missing key passes the type check. Sound goes into a stream, which is then handed to the
 * object that made it.
 */
declare module 'sherpa-onnx-node' {
  interface Stream {
    acceptWaveform(sound: { samples: Float32Array; sampleRate: number }): void;
    setOption(name: string, value: string): void;
  }
  interface Result {
    text: string;
    /** Empty also where the model failed, unless it knows one language only. */
    lang: string;
    /**
     * Runs in parallel with `timestamps` and `durations`: place i in each belongs to the same
     * token.
     */
    tokens: string[];
    timestamps: number[];
    durations: number[];
    segment_texts?: string[];
    segment_timestamps?: number[];
    segment_durations?: number[];
  }
  export class OfflineRecognizer {
    static createAsync(config: object): Promise<OfflineRecognizer>;
    createStream(): Stream;
    decodeAsync(stream: Stream): Promise<Result>;
  }
  export class OfflineTts {
    readonly numSpeakers: number;
    static createAsync(config: object): Promise<OfflineTts>;
    generateAsync(request: object): Promise<{ samples: Float32Array; sampleRate: number }>;
  }
  export class OfflineSpeakerDiarization {
    readonly sampleRate: number;
    constructor(config: object);
    process(samples: Float32Array): { start: number; end: number; speaker: number }[];
  }
  export class SpeakerEmbeddingExtractor {
    constructor(config: object);
    createStream(): Pick<Stream, 'acceptWaveform'> & { inputFinished(): void };
    compute(stream: object): Float32Array;
  }
}
