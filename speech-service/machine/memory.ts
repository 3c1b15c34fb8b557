import { freemem, totalmem } from 'node:os';
import { GIB } from '#shared/utils/sizes.ts';
import type { Conditions } from '../control/conditions.ts';

/** With one decimal. */
export const inGib = (bytes: number) => Math.round((bytes / GIB) * 10) / 10;

/** What speaking takes: a voice model with its take, and both beside the other programs of a usual day. */
export const MEMORY_GB = { needed: 0.5, comfortable: 1.5 };

/** What the system of a usual desktop keeps for itself. */
const SYSTEM_GB = 2;

export const readMemory = ({ memory }: Conditions) => memory ?? { totalGb: totalmem() / GIB, freeGb: freemem() / GIB };

/** Whether the machine is made for the work, however full its memory is now. Every tier takes the same. */
export const isRoomy = (conditions: Conditions) => readMemory(conditions).totalGb >= SYSTEM_GB + MEMORY_GB.comfortable;
