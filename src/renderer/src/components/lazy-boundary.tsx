import { Component, type ReactNode } from 'react';
import { reportFailedPart } from '#page/lib/diagnostics/error-recovery.ts';

interface LazyBoundaryProps {
  /** Says that the part failed. With null, and nobody to call, a notice does. */
  fallback: ReactNode;
  onError?: (error: unknown) => void;
  children: ReactNode;
}

/** Keeps the failure of a small part of the page in its place. It stays failed until its parent gives it a new key. */
export class LazyBoundary extends Component<LazyBoundaryProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown) {
    const { fallback, onError } = this.props;
    reportFailedPart(error, fallback !== null || onError !== undefined);
    onError?.(error);
  }

  override render() {
    return this.state.failed ? this.props.fallback : this.props.children;
  }
}
