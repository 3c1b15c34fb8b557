/** Posts what it hears in frames of a fixed size: interleaved samples, `frameSize` for each channel. */
class FrameEmitter extends AudioWorkletProcessor {
  constructor({ processorOptions }) {
    super();
    this.channels = processorOptions.channels;
    this.frame = new Float32Array(processorOptions.frameSize * this.channels);
    this.filled = 0;
    this.ended = false;
    // A processor nobody ends runs for as long as its context, which the page keeps.
    this.port.onmessage = () => {
      this.ended = true;
    };
  }

  process([input]) {
    const length = input[0]?.length ?? 0;
    for (let index = 0; index < length; index++) {
      for (let channel = 0; channel < this.channels; channel++) {
        this.frame[this.filled++] = input[Math.min(channel, input.length - 1)][index];
      }
      if (this.filled === this.frame.length) {
        this.port.postMessage(this.frame, [this.frame.buffer]);
        this.frame = new Float32Array(this.filled);
        this.filled = 0;
      }
    }
    return !this.ended;
  }
}

registerProcessor('aec-frame-emitter', FrameEmitter);
