/**
 * Browsers know no Galician: dates and the names of languages and countries would stand in English between Galician
 * texts. Portuguese forms dates and lists alike and Spanish shares most names; what Galician says otherwise is here.
 */
const LANGUAGES = `
ab=abkhazo, ace=achinés, ach=acholí, ady=adigueo, af=afrikaans, alt=altai meridional, am=amhárico,
ars=árabe najdi, as=assamés, awa=awadhi, ay=aimará, az=acerbaixano, ba=baxkir, be=belaruso, bgc=hariani,
bh=bhojpuri, bla=siksiká, bs=bosníaco, cgg=kiga, chk=chuuk, chm=mari, chr=cherokee, chy=cheyenne,
ckb=kurdo central, cmn-Hans=chinés simplificado, cmn-Hant=chinés tradicional, crj=cree do sueste,
crk=cree das chairas, crl=cree do nordeste, crm=cree de Moose, crs=seselwa (crioulo das Seychelles),
csw=cree dos pantanos, cv=chuvaxo, da=dinamarqués, dar=dargwa, dsb=baixo sorbio, ee=ewe, el=grego, et=estoniano,
eu=éuscaro, fj=fixiano, frc=francés cajun, frr=frisón setentrional, gag=gagauz, gil=kiribatiano, gl=galego,
gsw=alemán suízo, gu=guxarati, gv=manx, gwi=gwichʼin, hax=haida do sur, ht=crioulo haitiano, ie=occidental,
ii=yi sichuanés, ikt=inuktitut canadense occidental, inh=inguxo, ja=xaponés, jv=xavanés, jw=xavanés,
ka=xeorxiano, kab=cabila, kbd=cabardiano, kea=caboverdiano, kgp=caingangue, kk=kazako, kl=kalaallisut, km=khmer,
kn=kannará, kok=konkani, krc=carachaio-bálcara, ks=caxemirés, kwk=kwakiutl, ky=kirguiz, lez=lezguio, lij=lígur,
lo=laosiano, lou=crioulo de Luisiana, lrc=luri setentrional, lsm=saamia, mak=makasar, mas=masai,
mfe=crioulo mauriciano, mg=malgaxe, ml=malabar, mni=manipuri, mr=marathi, ms=malaio, nb=noruegués bokmål,
nd=ndebele setentrional, nds=baixo alemán, new=newari, nn=noruegués nynorsk, no=noruegués, nso=sesotho do norte,
ny=chewa, ojb=ojibwa do noroeste, ojc=ojibwa, ojw=ojibwa do oeste, or=odiá, os=ossetio, pa=panxabí,
pag=pangasinan, pcm=pidgin nixeriano, pis=pijin, pqm=malecite-passamaquoddy, ps=paxto, pt-BR=portugués do Brasil,
rhg=rohingya, rn=rundi, ro=romanés, rup=aromanés, rw=kiñaruanda, sah=iacuto, sd=sindhi, se=saami setentrional,
shi=tachelhit, slh=lushootseed do sur, sma=saami meridional, smj=saami de Lule, smn=saami de Inari,
sms=saami skolt, snk=soninke, st=sesotho, str=salish dos estreitos, sw=suahili, swb=comoriano, syr=siríaco,
szl=silesiano, ta=támil, tce=tutchone do sur, tet=tetun, tg=taxico, tk=turkmeno, tn=tswana,
ttm=tutchone do norte, tvl=tuvalés, tyv=tuvaniano, tzm=tamazight de Marrocos central, udm=udmurto, uk=ucraíno,
ur=urdú, vec=véneto, wal=wolaytta, war=waray-waray, wbp=walrpiri, wuu=chinés wu, xal=calmuco, yi=yiddish,
yo=ioruba, yrl=nheengatu, zgh=tamazight marroquí estándar, zh-CN=chinés (China), zh-TW=chinés (Taiwán),
zh=chinés, zun=zuni`;

/**
 * Rows have the same form as above. A region that isn't listed, such as FR, is named by the
 * Spanish formatter, so only names that differ need a row.
 */
const REGIONS = `
AC=Illa de Ascensión, AG=Antigua e Barbuda, AR=Arxentina, AX=Illas Åland, AZ=Acerbaixán, BA=Bosnia e Hercegovina,
BD=Bangladesh, BE=Bélxica, BH=Bahrain, BL=Saint Barthélemy, BM=Illas Bermudas, BN=Brunei, BQ=Caribe Neerlandés,
BV=Illa Bouvet, BW=Botswana, BY=Belarús, BZ=Belize, CC=Illas Cocos (Keeling), CD=República Democrática do Congo,
CG=República do Congo, CH=Suíza, CK=Illas Cook, CW=Curaçao, CX=Illa Christmas, DE=Alemaña, DJ=Djibuti,
DZ=Alxeria, EA=Ceuta e Melilla, EG=Exipto, FJ=Fixi, FK=Illas Malvinas, FO=Illas Feroe, GE=Xeorxia,
GF=Güiana Francesa, GG=Guernsey, GI=Xibraltar, GS=Illas Xeorxia do Sur e Sandwich do Sur, GW=Guinea Bissau,
GY=Güiana, HK=Hong Kong RAE da China, HM=Illa Heard e Illas McDonald, IC=Illas Canarias, IM=Illa de Man,
IO=Territorio Británico do Océano Índico, IQ=Iraq, JM=Xamaica, JO=Xordania, JP=Xapón, KE=Kenya, KG=Kirguizistán,
KH=Camboxa, KM=Comores, KN=Saint Kitts e Nevis, KP=Corea do Norte, KR=Corea do Sur, KY=Illas Caimán,
KZ=Kazakistán, LS=Lesotho, MA=Marrocos, MD=República Moldova, MF=Saint Martin, MH=Illas Marshall,
MK=Macedonia do Norte, ML=Malí, MO=Macau RAE da China, MP=Illas Marianas do Norte, MW=Malawi, MY=Malaisia,
NC=Nova Caledonia, NE=Níxer, NF=Illa Norfolk, NG=Nixeria, NL=Países Baixos, NZ=Nova Zelandia,
PG=Papúa-Nova Guinea, PK=Paquistán, PM=Saint Pierre et Miquelon, PN=Illas Pitcairn, PR=Porto Rico, PW=Palau,
PY=Paraguai, QA=Qatar, RO=Romanía, SA=Arabia Saudita, SB=Illas Salomón, SH=Santa Helena, SJ=Svalbard e Jan Mayen,
SL=Serra Leoa, SR=Suriname, SS=Sudán do Sur, ST=San Tomé e Príncipe, SV=O Salvador, SZ=Eswatini,
TA=Tristán da Cunha, TC=Illas Turks e Caicos, TF=Territorios Austrais Franceses, TJ=Taxiquistán, TL=Timor Leste,
TN=Tunisia, TT=Trinidad e Tobago, UA=Ucraína, UM=Illas Menores Distantes dos Estados Unidos, UY=Uruguai,
VA=Cidade do Vaticano, VC=San Vicente e as Granadinas, VG=Illas Virxes Británicas,
VI=Illas Virxes Estadounidenses, WF=Wallis e Futuna, YE=Iemen, ZA=Suráfrica, ZW=Zimbabwe`;

/** In what Portuguese says of times. */
const WORDS: Readonly<Record<string, string>> = {
  'jan.': 'xan.',
  'fev.': 'feb.',
  'mai.': 'maio',
  'jun.': 'xuño',
  'jul.': 'xul.',
  'dez.': 'dec.',
  há: 'hai',
  em: 'en',
  dia: 'día',
  dias: 'días',
  mês: 'mes',
  hoje: 'hoxe',
  ontem: 'onte',
  anteontem: 'antonte',
  amanhã: 'mañá',
  passada: 'pasada',
  passado: 'pasado',
};

/**
 * The article goes in first, because its pattern looks for the Portuguese word: "semana passada"
 * becomes "a semana passada" and then "a semana pasada". Words are then looked up one by one, with
 * a full stop that follows directly taken as part of the word, so "jan." is found but "jan" is
 * not. Case counts as well, and a word that isn't in the table stays: "há 3 dias" gives "hai 3
 * días".
 */
const inGalician = (text: string) =>
  text
    .replace(/^(?=(semana|mês|ano) )/, (_, unit: string) => (unit === 'semana' ? 'a ' : 'o '))
    .replaceAll(/\p{L}+\.?/gu, (word) => WORDS[word] ?? word);

/**
 * Rows part at a comma with white space after it, line breaks included, so a name can hold spaces
 * and brackets but no such comma. Without `trim` the first code would begin with a line break and
 * never be found. "pt-BR=portugués do Brasil" gives the key "pt-BR"; of two rows with one code the
 * later wins.
 */
const readNames = (list: string) =>
  new Map(
    list
      .trim()
      .split(/,\s+/)
      .map((row) => row.split('=') as [string, string]),
  );

type Locales = string | readonly string[] | undefined;

/**
 * Only the first choice counts: ["gl", "en"] is Galician, ["en", "gl"] is not. The word boundary
 * lets "gl-ES" through but not a longer code such as "glk". Without locales the text tested is
 * "undefined", which doesn't match.
 */
const isGalician = (locales: Locales) => /^gl\b/.test(String(typeof locales === 'string' ? locales : locales?.[0]));

/** For Galician the formatter is made in a related language, and may then be taught. */
function lend<Formatter extends object>(
  name: 'DateTimeFormat' | 'DisplayNames' | 'ListFormat' | 'NumberFormat' | 'RelativeTimeFormat',
  related: string,
  teach: (formatter: Formatter, options: object | undefined) => void = () => undefined,
) {
  // `own` is the constructor that the proxy wraps, so making a formatter here doesn't come back to
  // this trap.
  const construct = (own: new (...values: unknown[]) => Formatter, [locales, options]: [Locales, object?]) => {
    if (!isGalician(locales)) return new own(locales, options);
    // Options that the platform rejects throw here, before `teach` sees them.
    const formatter = new own(related, options);
    teach(formatter, options);
    return formatter;
  };
  // Only `new` is intercepted. Static methods such as `supportedLocalesOf` still answer for the
  // browser itself, and `toLocaleDateString` and its like don't pass through here, as they use the
  // built-in formatters directly.
  const proxy = new Proxy(Intl[name], { construct } as ProxyHandler<never>);
  // Formatters that were made earlier, and references to the constructor that were taken earlier,
  // stay as they were. This therefore has to run before the first Galician text is formatted.
  Object.defineProperty(Intl, name, { value: proxy, configurable: true, writable: true });
}

/** A formatter's own method, whose answers are said in Galician. */
const translated =
  <Values extends unknown[]>(format: (...values: Values) => string) =>
  (...values: Values) =>
    inGalician(format(...values));

/** From then on the browser's own formatters take `gl`. */
export function teachGalician(): void {
  // A browser that has Galician dates is left alone entirely; dates stand for the other formatters
  // in this test.
  if (Intl.DateTimeFormat.supportedLocalesOf('gl').length > 0) return;
  lend('NumberFormat', 'pt');
  lend('ListFormat', 'pt');
  // `format` is a getter without a setter on the prototype, so it can't be assigned; a property of
  // the formatter's own hides it. The native function is read before that, so the new one doesn't
  // call itself. Other methods, such as `formatToParts`, still answer in Portuguese.
  lend<Intl.DateTimeFormat>('DateTimeFormat', 'pt', (dates) =>
    Object.defineProperty(dates, 'format', { value: translated(dates.format.bind(dates)) }),
  );
  // Here `format` is a plain method that needs its formatter as `this`, hence the `bind`.
  lend<Intl.RelativeTimeFormat>('RelativeTimeFormat', 'pt', (times) =>
    Object.defineProperty(times, 'format', { value: translated(times.format.bind(times)) }),
  );
  // Read after the test above, so a browser that knows Galician doesn't pay for it, and then
  // shared by the formatters made later.
  const own = { language: readNames(LANGUAGES), region: readNames(REGIONS) };
  lend<Intl.DisplayNames>('DisplayNames', 'es', (names, options) => {
    // The constructor has already thrown if there were no options or no `type`, so both exist
    // here.
    const { type } = options as { type: string };
    // Other types, such as currencies or scripts, have no table and keep their Spanish names.
    const known = type === 'language' || type === 'region' ? own[type] : undefined;
    const of = names.of.bind(names);
    // The code has to match as it is written in the table. "de" isn't listed, so Spanish answers
    // "alemán"; "ja" is, and gives "xaponés". A listed name is the same whatever `style` was asked
    // for.
    Object.defineProperty(names, 'of', { value: (code: string) => known?.get(code) ?? of(code) });
  });
}
