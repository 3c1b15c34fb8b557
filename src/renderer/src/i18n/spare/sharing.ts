/**
 * Texts for sharing over the network. Tailscale has a text for the wait, the result and the
 * failure, both for turning on and for turning off, so a slow change is never silent. The failure
 * texts need `message` for the cause. `ports_help` explains why a changed port needs a restart:
 * the variables are read at the start.
 */
export default {
  copied: 'Copied',
  port_save_failed: 'The port could not be saved: {{message}}',
  ports_help:
    'These ports come from environment variables that are read at the start. To change a port, set its variable and restart Ondrelle.',
  saving: 'Saving…',
  tailscale_checking: 'Looking for Tailscale…',
  tailscale_disable_error: 'Tailscale sharing could not be turned off: {{message}}',
  tailscale_disabled: 'Tailscale sharing is off',
  tailscale_disabling: 'Turning off…',
  tailscale_enable_error: 'Tailscale sharing could not be turned on: {{message}}',
  tailscale_enabled: 'Tailscale sharing is on',
  tailscale_enabling: 'Turning on…',
  tailscale_qr_alt: 'QR code for the Tailscale address',
} as const;
