/*
 * Holds the credits for the installable models as data: names, authors, links, terms and related
 * sources. Links to the model hub and the code host are put together from the configured base
 * addresses, and the two licences that recur are spread into the entries. The list is built anew
 * at each call.
 */
import { outsideAddresses } from '#shared/config/outside-addresses.ts';

/**
 * The name is also the React key where credits and related links are listed, so it has to be
 * unique within its list.
 */
interface Source {
  name: string;
  url: string;
}

export interface ModelCredit extends Source {
  authors: string;
  /** What the licence wants to be shown, word for word. */
  notice?: string;
  /**
   * The address where the terms can be read: the licence text itself, or the model's page where an
   * entry points there.
   */
  terms: string;
  /**
   * Short name shown beside the link to the terms; Pocket TTS has none.
   */
  licence?: string;
  /** Other forms of the model, and what it was made from. */
  related?: readonly Source[];
}

/**
 * The path goes in without a leading slash, since the slash is added here: 'kyutai/pocket-tts'
 * becomes the hub's address, a slash and that path.
 */
const onHub = (path: string) => `${outsideAddresses.modelHub}/${path}`;
const ofCode = (path: string) => `${outsideAddresses.codeHost}/${path}`;
/**
 * Name and address stay together, so an entry that spreads this cannot name one licence and link
 * to another.
 */
const CC_BY = { licence: 'CC BY 4.0', terms: 'https://creativecommons.org/licenses/by/4.0/' };
const CC_BY_NC = { licence: 'CC BY-NC 4.0', terms: 'https://creativecommons.org/licenses/by-nc/4.0/' };

/** Who made the models that can be installed, in the order in which they are thanked. */
export const modelCredits = (): readonly ModelCredit[] => [
  {
    name: 'Parakeet TDT 0.6B v2',
    authors: 'NVIDIA',
    url: onHub('nvidia/parakeet-tdt-0.6b-v2'),
    ...CC_BY,
  },
  {
    name: 'Parakeet TDT 0.6B v3',
    authors: 'NVIDIA',
    url: onHub('nvidia/parakeet-tdt-0.6b-v3'),
    ...CC_BY,
    related: [{ name: 'MLX · mlx-community', url: onHub('mlx-community/parakeet-tdt-0.6b-v3') }],
  },
  {
    name: 'WeSpeaker VoxCeleb ResNet34-LM',
    authors: 'WeSpeaker · pyannote',
    url: onHub('pyannote/wespeaker-voxceleb-resnet34-LM'),
    ...CC_BY,
    related: [{ name: 'WeSpeaker', url: ofCode('wenet-e2e/wespeaker') }],
  },
  {
    name: 'Pocket TTS',
    authors: 'Kyutai',
    url: ofCode('kyutai-labs/pocket-tts'),
    terms: onHub('kyutai/pocket-tts'),
  },
  {
    name: 'NLLB-200 distilled 600M',
    authors: 'Meta AI',
    url: onHub('facebook/nllb-200-distilled-600M'),
    ...CC_BY_NC,
  },
  {
    name: 'Llama-OuteTTS-1.0-1B · MLX 4-bit',
    authors: 'OuteAI · mlx-community',
    url: onHub('mlx-community/Llama-OuteTTS-1.0-1B-4bit'),
    notice: 'Built with Llama',
    licence: 'CC BY-NC-SA 4.0',
    terms: onHub('OuteAI/Llama-OuteTTS-1.0-1B'),
    related: [
      { name: 'OuteAI/Llama-OuteTTS-1.0-1B', url: onHub('OuteAI/Llama-OuteTTS-1.0-1B') },
      {
        name: 'Meta Llama 3.2 Community License',
        url: onHub('meta-llama/Llama-3.2-1B/blob/main/LICENSE.txt'),
      },
    ],
  },
];
