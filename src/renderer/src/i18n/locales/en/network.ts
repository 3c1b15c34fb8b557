/**
 * Words the sharing of the application over a local network for both sides: the computer that
 * shares sees the switch, the confirmation and the self-check, while the other device is asked for
 * the PIN. The rules quoted here, such as the wait of 15 minutes and a new PIN each time sharing
 * starts, are plain text and must follow the code that enforces them. A port given as the number
 * 3904 keeps its digits together, since the runtime groups only the value named count.
 */
export default {
  address_down: 'Not reachable',
  address_ok: 'Reachable',
  connect: 'Connect',
  copy_link: 'Copy link',
  enable: 'Turn on',
  enabling: 'Turning on…',
  firewall_hint:
    'Cannot connect? Use the same Wi-Fi on both devices, allow Ondrelle in the firewall (on Windows, as a private network) and turn off any VPN.',
  listening_on: 'Listening on {{host}}:{{port}}',
  misnamed: 'Open Ondrelle by its address in numbers',
  misnamed_hint:
    'It cannot be used by the name of a computer. The settings of Ondrelle there show the address under Sharing. It looks like http://192.168.1.20:3904.',
  network: 'Network',
  no_interface: 'This computer is not on a network. Connect to Wi-Fi or Ethernet first.',
  open_in_browser: 'Open in browser',
  pin: 'PIN:',
  pin_away: 'The other computer does not answer. Is sharing still turned on there?',
  pin_hint: 'The other computer shows it in the settings of Ondrelle, under Sharing.',
  pin_paused:
    'Too many wrong PINs. Wait 15 minutes, or turn sharing off and on again on the other computer: that gives a new PIN.',
  pin_title: 'Enter the PIN to use Ondrelle on this device',
  pin_wrong: 'This is not the PIN. It changes each time sharing is turned on.',
  qr_alt: 'QR code for {{ip}}',
  recheck: 'Check again',
  self_check: 'Self-check',
  share_confirm_hint:
    'Devices on your Wi-Fi or Ethernet can then use Ondrelle with a PIN. The PIN is shown while sharing is on.',
  share_on_network: 'Share on your network',
  stop_sharing: 'Stop sharing',
  switching: 'Switching…',
} as const;
