export default {
  address_down: 'Not reachable',
  address_ok: 'Reachable',
  connect: 'Connect',
  copied: 'Copied',
  copy_link: 'Copy link',
  enable: 'Turn on',
  enabling: 'Turning on…',
  firewall_hint:
    'Cannot connect? Use the same Wi-Fi on both devices, allow Ondrelle in the firewall (on Windows, as a private network) and turn off any VPN.',
  listening_on: 'Listening on {{host}}:{{port}}',
  network: 'Network',
  no_interface: 'This computer is not on a network. Connect to Wi-Fi or Ethernet first.',
  open_in_browser: 'Open in browser',
  pin: 'PIN:',
  qr_alt: 'QR code for {{ip}}',
  recheck: 'Check again',
  self_check: 'Self-check',
  share_confirm_hint:
    'Devices on your Wi-Fi or Ethernet can then use Ondrelle with a PIN. The PIN is shown while sharing is on.',
  share_on_network: 'Share on your network',
  stop_sharing: 'Stop sharing',
  switching: 'Switching…',
} as const;
