/** The one waiting request to the repair agent: any part of the page posts it, the agent's dock takes it. */
export interface RepairRequest {
  report?: string;
  autoFix?: boolean;
}

export const REPAIR_AGENT_OPEN_EVENT = 'ondrelle:repair-agent-open';
export const DEFAULT_REPAIR_AGENT_KEY = 'ondrelle.defaultRepairAgent';

let pending: RepairRequest | null = null;

/** Opens the dock; a report that begins "ACTION_REQUEST:" asks for an action, any other describes a failure. */
export function openRepairAgent(report?: string, autoFix = false): void {
  pending = report ? { report, autoFix } : {};
  window.dispatchEvent(new CustomEvent<RepairRequest>(REPAIR_AGENT_OPEN_EVENT, { detail: pending }));
}

export function takePendingRepairRequest(): RepairRequest | null {
  const request = pending;
  pending = null;
  return request;
}
