// Runs before the application's modules and keeps what fails until they take over: without it a fault in the first
// moments would leave no trace.
(() => {
  const faults = [];
  const onError = ({ message, error, filename }) =>
    faults.push({ kind: 'error', message: error?.message || message, error, filename: filename || '' });
  const onRejection = ({ reason }) =>
    faults.push({ kind: 'rejection', message: String(reason?.message ?? reason), error: reason, filename: '' });
  window.addEventListener('error', onError);
  window.addEventListener('unhandledrejection', onRejection);
  window.__ondrelleEarlyFaults = faults;
  window.__ondrelleStopEarlyErrorCapture = () => {
    window.removeEventListener('error', onError);
    window.removeEventListener('unhandledrejection', onRejection);
  };
})();
