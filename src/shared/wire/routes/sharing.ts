/*
 * Declares the switches for sharing the studio, in the local network and over Tailscale, each with
 * a way to ask for the present state. None of these routes is marked for guests, so sharing stays
 * in the hands of the studio's own user.
 */
import { gives, route } from '../route.ts';
import type { ShareCheck, ShareState, TailscaleResult, TailscaleStatus } from '../sharing.ts';

export const state = route('GET /system/network/state', {
  summary: 'Whether other devices may use the studio, and how',
  gives: gives<ShareState>(),
});

export const enable = route('POST /system/network/enable', {
  summary: 'Let devices of the same network use the studio',
  gives: gives<ShareState>(),
});

/**
 * Unlike enabling, this answers without a ShareState, so a page that shows the state has to ask
 * for it or clear its own copy.
 */
export const disable = route('POST /system/network/disable', {
  summary: 'End that for all of them',
  gives: gives<object>(),
});

export const check = route('GET /system/network/check', {
  summary: 'Whether the studio answers at its addresses',
  gives: gives<ShareCheck>(),
});

export const tailnet = route('GET /system/tailscale/status', {
  summary: 'Whether there is a private network to share in',
  gives: gives<TailscaleStatus>(),
});

/** Some backends tell nothing of what became of it. */
type Change = TailscaleResult | null;

/**
 * The answer can be null, so a caller reads the tailnet status to learn the outcome.
 */
export const enableTailnet = route('POST /system/tailscale/enable', {
  summary: 'Let the own devices use the studio from anywhere',
  gives: gives<Change>(),
});

export const disableTailnet = route('POST /system/tailscale/disable', {
  summary: 'End that',
  gives: gives<Change>(),
});
