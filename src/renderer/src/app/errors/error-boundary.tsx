/*
 * Catches what the tree below throws while rendering and swaps it for the recovery screen with the
 * agent dock under it. React first derives the failure state, then reports the error once the
 * fallback is in place; a reset clears the state, so the children are mounted afresh and may fail
 * again.
 */
import { Component, type ReactNode } from 'react';
import { PageColumn } from '#page/components/workspace/page-column.tsx';
import { reportFailedPart } from '#page/lib/diagnostics/error-recovery.ts';
import { slots } from '../slots.tsx';
import { ErrorRecovery } from './error-recovery.tsx';

/** Keeps a failure anywhere in the application from leaving an empty window. */
export class ErrorBoundary extends Component<{ children: ReactNode }, { failure: { error: unknown } | null }> {
  /**
   * The error is wrapped in an object so that a thrown null or undefined still counts as a
   * failure.
   */
  override state = { failure: null as { error: unknown } | null };

  static getDerivedStateFromError(error: unknown) {
    return { failure: { error } };
  }

  override componentDidCatch(error: unknown) {
    reportFailedPart(error, true);
  }

  override render() {
    const { failure } = this.state;
    if (!failure) return this.props.children;
    const { agentDock: AgentDock } = slots;
    return (
      <div className="flex h-dvh flex-col">
        <PageColumn>
          <ErrorRecovery error={failure.error} reset={() => this.setState({ failure: null })} />
        </PageColumn>
        <AgentDock />
      </div>
    );
  }
}
