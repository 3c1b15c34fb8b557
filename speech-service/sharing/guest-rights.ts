/*
 * Decides which routes guests may use, asking the call settings anew each time.
 */
import { callSettings } from '../calls/call-settings.ts';
import type { Route } from '../http/route.ts';
import type { Service } from '../service.ts';

export const guestsMayCall = (service: Service): boolean => callSettings(service).allow_remote_control;

/**
 * A route that leaves out `guests` stays closed to them.
 */
export const isForGuests = (service: Service, { guests }: Route): boolean =>
  guests === true || (guests === 'calls' && guestsMayCall(service));
