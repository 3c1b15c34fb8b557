/**
 * What the application knows outside this machine. An address without a value doesn't exist yet: whatever would lead
 * there isn't shown. Tests put their own in place.
 */
export const outsideAddresses: {
  /** The studio's own website, for people who want to know more about it. */
  website: string | null;
  /** Where the guides are published; their own paths follow it. */
  documentation: string | null;
  /** The public repository of the code, and where its `stargazers_count` can be read without signing in. */
  repository: { home: string; facts: string } | null;
  /** Where people who use the application help each other. */
  community: string | null;
  /** Where the makers are written to, without "mailto:", and where they tell of their work. */
  email: string | null;
  socialProfile: string | null;
  /** Where people give money: again and again, once, and an amount that follows the address as a part of its path. */
  donations: Readonly<Record<'sponsorship' | 'tips' | 'payment', { name: string; url: string } | null>>;
  /** Where anonymous figures about the use of the application go, from those who agreed. */
  usageCollector: string | null;
  /** The published images of a speech backend for containers, without their tag. */
  containerImages: { dockerHub: string; github: string } | null;
  /** Where the programs come from that give this computer a public address for phone calls. */
  tunnelDownloads: { cloudflared: string; ngrok: string };
  /** Where the makers of models publish them, and their programs: the paths of their licences follow. */
  modelHub: string;
  codeHost: string;
  /** Where the program for private networks between a person's devices is to be had. */
  tailscale: string;
} = {
  website: null,
  documentation: null,
  repository: null,
  community: null,
  email: null,
  socialProfile: null,
  donations: { sponsorship: null, tips: null, payment: null },
  usageCollector: null,
  containerImages: null,
  tunnelDownloads: {
    cloudflared: 'https://developers.cloudflare.com/cloudflare-one/connections/connect-networks/downloads/',
    ngrok: 'https://ngrok.com/download',
  },
  modelHub: 'https://huggingface.co',
  codeHost: 'https://github.com',
  tailscale: 'https://tailscale.com/download',
};

// The host of a build that may be tested puts them there before the page's first script.
Object.assign(outsideAddresses, (globalThis as { ondrelleOutsideAddresses?: object }).ondrelleOutsideAddresses);
