/*
 * Routes for one engine whose name is fixed in each path: the size of its weights, a spoken
 * self-test and the offer of a faster engine. Reading the sizes, choosing one and downloading one
 * are separate calls.
 */
import type { GgufQuantStatus, GgufSelfTestResult, GpuOffer } from '../engines.ts';
import { flag, optional, text } from '../fields.ts';
import { gives, route } from '../route.ts';

export const quants = route('GET /engines/dedirarur-gguf/quants', {
  summary: 'The sizes of the small weights',
  gives: gives<GgufQuantStatus>(),
});

export const selectQuant = route('POST /engines/dedirarur-gguf/quants/select', {
  summary: 'Choose the size of the weights',
  json: { quant: text },
  gives: gives<object>(),
});

/**
 * Takes the same body as `selectQuant`, and both answer with a bare object, so the state
 * afterwards is read through `quants`.
 */
export const downloadQuant = route('POST /engines/dedirarur-gguf/quants/download', {
  summary: 'Download weights',
  json: { quant: text },
  gives: gives<object>(),
});

export const selfTest = route('POST /engines/dedirarur-gguf/selftest', {
  summary: 'Speak a short sentence and tell how it went',
  gives: gives<GgufSelfTestResult>(),
});

export const gpuOffer = route('GET /engines/dedirarur-gguf/gpu-offer', {
  summary: 'A faster engine for a graphics processor: none here',
  gives: gives<GpuOffer>(),
});

/**
 * Answers with the same type as the GET on this path, so a caller can treat both alike.
 */
export const answerGpuOffer = route('POST /engines/dedirarur-gguf/gpu-offer', {
  summary: 'Take or refuse the faster engine: there is none here',
  json: { accept: optional(flag) },
  gives: gives<GpuOffer>(),
});
