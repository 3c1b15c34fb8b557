import { createStore } from 'zustand/vanilla';
import { getBridge } from './bridge.ts';

/** The one waiting request to the repair agent: any part of the page posts it, the agent's dock takes it. */
export interface RepairRequest {
  report?: string;
  autoFix?: boolean;
}

export const REPAIR_AGENT_OPEN_EVENT = 'ondrelle:repair-agent-open';
export const DEFAULT_REPAIR_AGENT_KEY = 'ondrelle.defaultRepairAgent';

let pending: RepairRequest | null = null;

/** Whether there can be an agent to hand a failure to: only the host can start one. */
export const hasRepairAgent = (): boolean => getBridge() !== null;

/**
 * Opens the dock; a report that begins "ACTION_REQUEST:" asks for an action, any other describes a failure. False
 * when no dock took the request: whoever promised help must then say what is wrong.
 */
export function openRepairAgent(report?: string, autoFix = false): boolean {
  pending = report ? { report, autoFix } : {};
  window.dispatchEvent(new CustomEvent<RepairRequest>(REPAIR_AGENT_OPEN_EVENT, { detail: pending }));
  return pending === null;
}

/** Whether a program is installed that can be asked; the dock finds out. */
export const repairAgents = createStore(() => ({ installed: false }));

/** For a failure that nobody has asked an agent about: where there is none, its dock would only be in the way. */
export const tellRepairAgent = (report: string): boolean =>
  repairAgents.getState().installed && openRepairAgent(report, true);

export function takePendingRepairRequest(): RepairRequest | null {
  const request = pending;
  pending = null;
  return request;
}
