/*
 * Declares one request without parameters for the load of the machine.
 */
import type { DeviceUsage } from '../performance.ts';
import { gives, route } from '../route.ts';

export const usage = route('GET /sysinfo', {
  summary: 'How busy the machine is',
  guests: true,
  gives: gives<DeviceUsage>(),
});
