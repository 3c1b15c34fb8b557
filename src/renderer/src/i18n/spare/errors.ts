/**
 * Explains failures in words that a person can act on: the `crash_` texts give a likely cause
 * first and then the way out. Signal 9 can't be caught by a process, so the backend leaves no
 * message of its own, and the text speaks only of what is most likely. Port 3900 is written out
 * and doesn't follow a change of the port. Button names and paths such as “Settings → Logs →
 * Backend” repeat labels of the interface and have to change with them. `proxy_buffering off` and
 * `X-Accel-Buffering: no` are typed into a proxy as they stand, so a translation must leave them
 * alone. Only `unexpected` takes a value, `message`.
 */
export default {
  backend_shutting_down: 'Ondrelle is shutting down. Open it again, then try again.',
  crash_broken_env:
    'The backend ended while it loaded its Python packages, so neither memory nor the graphics card is the cause: some packages are missing or only half updated. Press “Clean & Retry” under Settings → Logs → Backend. Your voices and projects stay. If that does not help, the crash details name the package.',
  crash_native_fault:
    'The crash happened while a model was computing, and not for lack of memory. The driver of the graphics card may not fit the CUDA version of Ondrelle, or a model file may be incomplete. Update the driver, then download the model again under Settings → Models. If it goes on, choose “Ondrelle (subprocess)” and “Faster-Whisper (crash-isolated subprocess)” there: they run by themselves, so a crash does not take the backend with it.',
  crash_oom_kill:
    'The system ended the backend (signal 9), most likely because memory ran out. Close other applications, choose a smaller speech-to-text model under Settings → Models, or unload the text-to-speech model before you transcribe.',
  crash_port_in_use:
    'The backend could not start because port 3900 is in use by another Ondrelle or another program. Quit it, then restart Ondrelle. If you see none, a backend of an earlier session may still be running.',
  crash_vram_default:
    'On smaller graphics cards, memory often runs out when the speech-to-text model is loaded beside the text-to-speech model. Unload that one first, or choose a smaller speech-to-text model under Settings → Models.',
  report: 'Report this problem',
  report_failed: 'The report could not be opened. Try again, or copy the details above into a new issue.',
  stream_cut_backend_alive:
    'The connection broke off, but the backend is still running. Look first at what stands between the browser and Ondrelle, such as a proxy: turn off buffering there (proxy_buffering off; X-Accel-Buffering: no) and let it wait longer for answers. Open Ondrelle directly on its own computer to see whether the proxy is the cause.',
  unexpected: 'Something unexpected happened: {{message}}',
} as const;
