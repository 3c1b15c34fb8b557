/** Why a long task has failed. What a refusal says beside its reason, such as what is lacking, comes along. */
export interface TaskFailure {
  type: 'error';
  error: string;
  message?: string;
  /** By this name the page finds its guidance. */
  docs_topic?: string;
  [more: string]: unknown;
}

/** How every long task ends that comes to no result. */
export type TaskBreak = TaskFailure | { type: 'cancelled'; reason?: StopReason | undefined };

/** Why somebody else than its owner has ended a task: the same was ordered anew. */
export type StopReason = 'replaced';

/** What is known of a long task without following it. */
export interface TaskState {
  id: string;
  ended: boolean;
}
