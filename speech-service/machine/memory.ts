import { freemem, totalmem } from 'node:os';
import type { Conditions } from '../control/conditions.ts';

const GIB = 2 ** 30;

/** What speaking takes: a voice model with its take, and both beside the other programs of a usual day. */
export const MEMORY_GB = { needed: 0.5, comfortable: 1.5 };

export const readMemory = ({ memory }: Conditions) => memory ?? { totalGb: totalmem() / GIB, freeGb: freemem() / GIB };
