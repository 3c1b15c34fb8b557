/** How a language is written in files that don't tell their encoding. */
export interface OlderWriting {
  language: string;
  encodings: readonly string[];
  /** What it has beyond the English letters, the most frequent first. */
  letters: string;
}

/** Of DOS, which no platform reads by itself: what stands for the upper half of its bytes. */
export const IBM850 = Array.from(
  'ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒáíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐└┴┬├─┼ãÃ╚╔╩╦╠═╬¤' +
    'ðÐÊËÈıÍÎÏ┘┌█▄¦Ì▀ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00AD±‗¾¶§÷¸°¨·¹³²■\u00A0',
);

const WESTERN = ['windows-1252', 'macintosh', 'ibm850'];
const CENTRAL = ['windows-1250', 'iso-8859-2'];
const CYRILLIC = ['windows-1251', 'koi8-u', 'ibm866', 'iso-8859-5'];

const writing = (language: string, encodings: readonly string[], letters: string): OlderWriting => ({
  language,
  encodings,
  letters,
});

/** Hindi is missing: nothing that reads its older files comes with browsers. */
export const OLDER_WRITINGS: readonly OlderWriting[] = [
  writing('en', WESTERN, 'éèêöüïçàëñ'),
  writing('de', WESTERN, 'üäößé'),
  writing('fr', WESTERN, 'éèàêôçâùûîëœï'),
  writing('es', WESTERN, 'óáíéúñ¿¡ü'),
  writing('gl', WESTERN, 'óáíéúñ¿¡üï'),
  writing('pt', WESTERN, 'ãçáíéóêõúàôâ'),
  writing('it', WESTERN, 'èòùàìé'),
  writing('nl', WESTERN, 'éëïóèü'),
  writing('sv', WESTERN, 'äöåé'),
  writing('da', WESTERN, 'øåæé'),
  writing('is', WESTERN, 'áíðéöúóþæý'),
  writing('pl', CENTRAL, 'łęóąćżśńź'),
  writing('cs', CENTRAL, 'íáěéýřčžšůúóťňďľĺŕôä'),
  writing('hu', CENTRAL, 'éáöóőüíúű'),
  writing('ro', CENTRAL, 'ăîşţâ'),
  writing('hr', CENTRAL, 'čšžćđ'),
  writing('tr', ['windows-1254'], 'ışüğçöâîû'),
  writing('vi', ['windows-1258'], 'đàưóôáạảọếêệộìểậãợủờấớốâầặịồữụởùíửơòéừềổúắựỉỏýăẫỗứằẽỡẻẵẩõĩèũỳỹỷỵ'),
  writing('ru', CYRILLIC, 'оеаинтсрвлкмдпуяыьгзбчйхжшюцщэфъё'),
  writing('uk', CYRILLIC, 'оанивіетрслкдмпуязьбгйчхжшїцюєщфґ'),
  writing('el', ['windows-1253', 'iso-8859-7'], 'αοιετσνηυρπκμςλίωάγόέήδθχύβφώξζψϊ'),
  writing('he', ['windows-1255', 'iso-8859-8'], 'יוהלאתבשרמנםעדחקפכגטצסןזךץף'),
  writing('ar', ['windows-1256', 'iso-8859-6'], 'المينوترهبدعفسكقحةجصشأخطىضذزغءثإظئآؤ'),
  writing('fa', ['windows-1256'], 'اینردهمتوبسشکلزگفخقعپحجآطصچضغظثئژذ'),
  writing('th', ['windows-874'], 'านรอก่เง้มลวัดทยสติีะหปคบแจ์ขใพืูชำโิไถผุซ็ึศธษญณฟภฉฐฝฎฆฬ๊ๆ'),
  writing(
    'ja',
    ['shift_jis', 'euc-jp'],
    'のにたいをはしてがとでれなかっもるらこりうまきすくさんだつよけどえあそやみめせろわねちおばン一ーイ人スルトラ',
  ),
  writing(
    'ko',
    ['euc-kr'],
    '이다는에을가고하한의은지로도를사아기서나리어자시그있인라만해게대수정일니보으여들안말오부것장내었',
  ),
  writing(
    'zh-CN',
    ['gb18030'],
    '的一是不了在人有我他这个们中来上大为和到地说时要就出会可也你对生能子那得着下自之年过发后作里',
  ),
  writing(
    'zh-TW',
    ['big5'],
    '的一是不了在人有我他這個們中來上大為和到地說時要就出會可也你對生能子那得著下自之年過發後作裡',
  ),
];
