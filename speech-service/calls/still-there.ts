/** What people say into a silence, to hear whether anybody is there. */
const CALLS_INTO_SILENCE = `
  hello, hi, hey, are you there, are you still there, is anybody there, is anyone there, can you hear me, do you hear me
  hallo, sind sie da, sind sie noch da, bist du noch da, ist da jemand, ist da noch jemand, hören sie mich, können sie mich hören
  allo, allô, vous êtes là, vous êtes toujours là, vous êtes encore là, vous m’entendez, il y a quelqu’un
  hola, aló, bueno, está ahí, sigue ahí, me oye, me escucha, hay alguien, hay alguien ahí
  pronto, è ancora lì, c’è ancora, c’è nessuno, c’è qualcuno, mi sente
  olá, alô, está aí, ainda está aí, está me ouvindo, está a ouvir-me, tem alguém aí, segue aí
  bent u er nog, bent u daar, is daar iemand, hoort u mij
  halo, jest tam ktoś, jest pan tam, jest pani tam, słyszy mnie pan, słyszy mnie pani, słychać mnie
  hej, hallå, är du kvar, är du där, hör du mig
  алло, ало, алё, вы здесь, вы ещё здесь, вы еще здесь, вы меня слышите, меня слышно, есть кто-нибудь
  агов, ви тут, ви ще тут, ви мене чуєте, мене чути
  alo, orada mısınız, beni duyuyor musunuz, sesim geliyor mu, kimse var mı
  apakah anda masih di sana, masih di sana, apakah anda mendengar saya
  a lô, bạn còn đó không, còn đó không, có nghe không, có nghe tôi không
  もしもし, 聞こえますか, いらっしゃいますか
  喂, 你好, 您好, 在吗, 在嗎, 还在吗, 還在嗎, 听得到吗, 聽得到嗎
  여보세요, 들리세요, 들리시나요, 계세요
  ألو, آلو, مرحبا, هل تسمعني, هل أنت هناك
  हैलो, हेलो, क्या आप सुन रहे हैं, आप सुन रहे हैं, आवाज़ आ रही है
  ฮัลโหล, ได้ยินไหม, ยังอยู่ไหม`;

/**
 * Brings the list and what was heard into the same form: “Hello?! Hi…” becomes “hello hi”, and
 * “c’è” becomes “c è” with either kind of apostrophe. Marks are kept, since many scripts write
 * vowels with them.
 */
const wordsOf = (text: string) =>
  text
    .normalize()
    .toLowerCase()
    .replaceAll(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
    .trim();

/**
 * Longer phrases come first, so “hay alguien ahí” is tried before “hay alguien”. Only letters,
 * marks, digits and spaces are left, so no phrase needs escaping in the pattern.
 */
const phrases = CALLS_INTO_SILENCE.split(/[,\n]/)
  .map(wordsOf)
  .filter(Boolean)
  .toSorted((one, other) => other.length - one.length);
const nothingElse = new RegExp(`^(?:(?:${phrases.join('|')}) ?)*$`, 'u');

/** Whether somebody only waits for an answer, and has said nothing that would change it. */
export function onlyWaits(text: string): boolean {
  // No text at all counts as waiting, but text of nothing except punctuation, such as “…”, does
  // not.
  const words = wordsOf(text);
  return text === '' || (words !== '' && nothingElse.test(words));
}
