/*
 * Stacks the sections of the performance page in a fixed order. It holds no state and passes no
 * props, so a section has to obtain what it shows by itself and can be moved without touching the
 * others. The preflight stands outside BackendSettings and isn't subject to whatever that wrapper
 * does with its children.
 */
import { SystemPreflight } from '#page/components/machine/system-preflight.tsx';
import { BackendSettings } from '#page/components/settings/backend-settings.tsx';
import { CompileSetting } from './compile-setting.tsx';
import { ComputeDevice } from './compute-device.tsx';
import { GpuAcceleration } from './gpu-acceleration.tsx';
import { LocalDevice } from './local-device.tsx';
import { MemoryManagement } from './memory-management.tsx';
import { ProfileSection } from './profile-section.tsx';
import { TimeBudgets } from './time-budgets.tsx';
import { VideoExportSettings } from './video-export-settings.tsx';

/** What the work runs on, how much it may take, and why it is as fast as it is. */
export function PerformanceSettings() {
  return (
    <>
      <SystemPreflight />
      <BackendSettings>
        <ProfileSection />
        <ComputeDevice />
        <GpuAcceleration />
        <CompileSetting />
        <MemoryManagement />
        <TimeBudgets />
        <LocalDevice />
        <VideoExportSettings />
      </BackendSettings>
    </>
  );
}
