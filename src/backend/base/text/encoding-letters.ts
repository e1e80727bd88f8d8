const CYRILLIC = [
  'оеаинтсрвлкмдпуяыьгзбчйхжшюцщэфъё',
  'оанивертікслудмпязьбгчйхцїжєюшфщ',
  'аоиетнсрвлдкпмузягбъчжйцшхщфю',
  'аоиеунрстјкдвмлпзбгчшцњжљхфћђџ',
];
const CENTRAL_EUROPEAN = ['łęąóżśćńź', 'íáěéřčžýšůúňťďó', 'áíéčýžúšťľôňóäďĺŕ', 'áéőöóíüúű', 'ăîâşţ', 'čšžćđ'];
const WESTERN = [
  'üäöß',
  'éèàêçôîùâûœëï',
  'óáíñéº¿ú¡ªü',
  'ãçáéíóõêúâôà',
  'èàùòéì',
  'äöå',
  'øåæéö',
  'ðáíóæúöþýé',
  'ëéïèöü',
  'óàéèíçúòïü',
  // English has signs instead, and so have pages, bills and measures everywhere.
  '\u00A0’“”–•©',
  '£€°³½²×µ±¼¾©',
];
const GREEK = ['αοιετσνηυρπκμλςίόάγέήδωχθύφβξώζψ'];
const ARABIC = ['اليمنترودبعكسةهقفحجشطصخضأذغإزئثىآءظؤ'];
const JAPANESE = [
  'のいにたをしるとではがなてれかすっんーらこりくものきまよさンストルリイク' +
    '日年円月時人大会本田山電話中東京' +
    'うあおめつせえけみどわばねやだちそカアメシタコキラマドテデロフレバサプグパエオツニナジビチハウモセダブミトガソャュッョィ' +
    'ょゃゅじげぐびべぼごぎずざぜぞぶふへほひむろゆぬぱぴぷぺぽづヤムネノワヨホポボケゲゴズゼベヘヒピペユヲァェォヴぁぃぅぇぉゾザギ',
  // As lists of banks and old programs have them.
  'ﾞﾝｰｼｶｲﾄﾀｽｻｳｸﾏｷｺﾙﾗﾘﾊﾃﾅｯﾔｹｮﾟﾐｵﾆｮﾕｭﾌﾑﾋﾁﾛﾏﾖｱﾒﾂﾓﾈﾎｾﾚｴﾜﾉｬﾍｿﾇｦｧｨｩｪｫ',
];

/**
 * The letters beyond ASCII of the languages that each encoding was made for, and signs that are as frequent: the most
 * frequent ones first. Where a text fits several encodings equally well, the first one is meant.
 */
export const ENCODING_LETTERS: Record<string, string[]> = {
  'windows-1252': WESTERN,
  'windows-1250': CENTRAL_EUROPEAN,
  'windows-1251': CYRILLIC,
  'windows-1253': GREEK,
  'windows-1254': ['ıüşğçöİâ'],
  'windows-1255': ['יוהלאתבמרשנכםדעקחטפגןזסצךץף'],
  'windows-1256': [...ARABIC, 'ایرندهمتوسبشکزگفلخقچپعحجآصطذغضظثژئ'],
  'windows-1257': ['ėšųžįąčūę', 'āīēšļūņžķģč', 'äõüöšž'],
  'windows-874': ['านรอกเงมยล่วดทส้ตะีัปบคหแจิพช็ขใไ์ืุูโถผำซศธภ'],
  shift_jis: JAPANESE,
  'euc-jp': JAPANESE,
  'euc-kr': [
    '이다는을의에가하고지은한를로기도서리사인나대라자어시습니으여일정과수해그있스소안전주제성화부보원장생세무면공신상동관연회실구용김요오음년월만들아마게내우모할비조건것위간민미파',
  ],
  gb18030: [
    '的一是不了在人有我他这个们中来上大为和国地到以说时要就出会可也你对生能而子那得于着下自之年过发后作里用件文数日月元电话',
  ],
  big5: [
    '的一是不了在人有我他這個們中來上大為和國地到以說時要就出會可也你對生能而子那得於著下自之年過發後作裡用件文數日月元電話',
  ],
  'iso-8859-2': CENTRAL_EUROPEAN,
  'iso-8859-5': CYRILLIC,
  'iso-8859-6': ARABIC,
  'iso-8859-7': GREEK,
  'koi8-r': CYRILLIC.slice(0, 1),
  'koi8-u': CYRILLIC.slice(1, 2),
  ibm866: CYRILLIC.slice(0, 1),
  macintosh: WESTERN,
  ibm850: WESTERN,
  'iso-8859-15': WESTERN,
};

/**
 * Encodings of East Asia have the letters that are in use in one block, apart from those of dictionaries: its first bytes, and
 * where the second ones begin.
 */
export const USUAL_LETTERS: Record<string, { from: number; to: number; second: number }> = {
  shift_jis: { from: 0x88, to: 0x97, second: 0x40 },
  'euc-jp': { from: 0xb0, to: 0xcf, second: 0xa1 },
  'euc-kr': { from: 0xb0, to: 0xc8, second: 0xa1 },
  gb18030: { from: 0xb0, to: 0xd7, second: 0xa1 },
  big5: { from: 0xa4, to: 0xc6, second: 0x40 },
};
