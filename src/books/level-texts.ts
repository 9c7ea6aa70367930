/*
 * Gives the shelf its words for a reading level: a title, a label, a summary and a description, in
 * the language the interface has at the moment of the call. The texts lie in two constant tables,
 * simplified Chinese on its own and the other languages keyed by locale. One lookup picks the
 * language first and the level second, falling back to Chinese as a whole, and the exported
 * functions each take one field from what it returns. Nothing is loaded, cached or changed here,
 * so calls may come in any order.
 */
import { currentText } from '../l10n/texts';
import type { FennostradaLevel } from './reading-level';

/**
 * What one level says in one language. All fields are required, so a translation that lacks one
 * does not compile, instead of leaving a gap on the screen.
 */
interface LevelTexts {
  /**
   * Names the books and their level before the dot, as in 'Beginner books · Starters'. The part
   * after the dot stays the same in every language.
   */
  readonly sectionTitle: string;
  /**
   * The title without its word for books: 'Beginner books · Starters' becomes 'Beginner ·
   * Starters'. It is written out in each table, because no single cut would get it from the title
   * in every language: 'Libri di livello base' becomes 'Base'.
   */
  readonly shortLabel: string;
  /**
   * One phrase on what a reader can understand at this level, written without a full stop, unlike
   * the description.
   */
  readonly summary: string;
  /**
   * Two sentences: the first ties vocabulary and grammar to a stage such as Pre A1 Starters, the
   * second says what is practised. From the second level on, the range builds on the levels below,
   * so a change to one stage may touch the texts above it.
   */
  readonly description: string;
}

/**
 * Keyed by the level type, so a new level fails to compile until every language has its texts, and
 * a lookup by level needs no check for a missing entry.
 */
type Levels = Readonly<Record<FennostradaLevel, LevelTexts>>;

/**
 * Stands apart from the other languages because it is also the answer for a locale without a table
 * of its own. It has to stay complete, as nothing stands behind it. An entry for simplified
 * Chinese among the translations would take its place for that locale.
 */
const chinese: Levels = {
  beginner: {
    sectionTitle: '初级绘本 · Starters',
    shortLabel: '初级 · Starters',
    summary: '借助图画理解简单句、具体描述和极短故事',
    description:
      '词汇与语法范围对应 Pre A1 Starters。以具体词汇、简短句子和清楚的图画线索为主，练习理解熟悉的人物、物品、动作和位置。',
  },
  intermediate: {
    sectionTitle: '中级绘本 · Movers',
    shortLabel: '中级 · Movers',
    summary: '借助图画理解熟悉主题的简单故事和短篇事实描述',
    description: '词汇与语法累计对应 A1 Movers。练习理解简单对话、短篇故事和事实描述，梳理清楚的事件顺序、人物归属及简单关联。',
  },
  advanced: {
    sectionTitle: '高级绘本 · Flyers',
    shortLabel: '高级 · Flyers',
    summary: '理解简单叙事、具体细节和事件关系，即使不认识个别词，仍能理解短文',
    description:
      '词汇与语法累计对应 A2 Flyers。练习理解带有叙事时态的简短故事、人物与事件的具体描述，以及清楚的原因、顺序和前后变化。',
  },
};

/** All languages stand together: compressed they weigh 2 KB, less than a request for one of them costs. */
const translations: Readonly<Record<string, Levels>> = {
  en: {
    beginner: {
      sectionTitle: 'Beginner books · Starters',
      shortLabel: 'Beginner · Starters',
      summary: 'Use pictures to understand simple sentences, concrete descriptions and very short stories',
      description:
        'Vocabulary and grammar follow Pre A1 Starters. Practise understanding familiar people, objects, actions and positions through concrete vocabulary, short sentences and clear picture clues.',
    },
    intermediate: {
      sectionTitle: 'Intermediate books · Movers',
      shortLabel: 'Intermediate · Movers',
      summary: 'Use pictures to understand simple stories and short factual descriptions about familiar topics',
      description:
        'Vocabulary and grammar build up to A1 Movers. Practise understanding simple conversations, short stories and factual descriptions, including clear sequences of events, ownership and simple connections.',
    },
    advanced: {
      sectionTitle: 'Advanced books · Flyers',
      shortLabel: 'Advanced · Flyers',
      summary:
        'Understand simple narratives, concrete details and connections between events, even when a few words are unfamiliar',
      description:
        'Vocabulary and grammar build up to A2 Flyers. Practise understanding short stories with narrative tenses, concrete descriptions of people and events, and clear reasons, sequences and changes.',
    },
  },
  ja: {
    beginner: {
      sectionTitle: '初級の絵本 · Starters',
      shortLabel: '初級 · Starters',
      summary: '絵を手がかりに、簡単な文、具体的な説明、ごく短い物語を理解する',
      description:
        '語彙と文法の範囲はPre A1 Startersに対応します。具体的な語彙、短い文、分かりやすい絵を通して、身近な人、物、動作、位置を理解する練習をします。',
    },
    intermediate: {
      sectionTitle: '中級の絵本 · Movers',
      shortLabel: '中級 · Movers',
      summary: '絵を手がかりに、身近な話題の簡単な物語や短い事実の説明を理解する',
      description:
        '語彙と文法は初級から積み上げてA1 Moversに対応します。簡単な会話、短い物語、事実の説明を通して、出来事の順序、持ち主、簡単なつながりを理解する練習をします。',
    },
    advanced: {
      sectionTitle: '上級の絵本 · Flyers',
      shortLabel: '上級 · Flyers',
      summary: '知らない単語が少しあっても、簡単な物語の具体的な内容や出来事のつながりを理解する',
      description:
        '語彙と文法は下位レベルから積み上げてA2 Flyersに対応します。物語で使う時制を含む短い話、人や出来事の具体的な説明、明確な理由、順序、変化を理解する練習をします。',
    },
  },
  es: {
    beginner: {
      sectionTitle: 'Libros de nivel inicial · Starters',
      shortLabel: 'Inicial · Starters',
      summary: 'Comprender frases sencillas, descripciones concretas y cuentos muy breves con ayuda de las imágenes',
      description:
        'El vocabulario y la gramática corresponden a Pre A1 Starters. Se practica la comprensión de personas, objetos, acciones y posiciones mediante palabras concretas, frases breves e imágenes claras.',
    },
    intermediate: {
      sectionTitle: 'Libros de nivel intermedio · Movers',
      shortLabel: 'Intermedio · Movers',
      summary: 'Comprender cuentos sencillos y breves descripciones de hechos sobre temas familiares con ayuda de las imágenes',
      description:
        'El vocabulario y la gramática se amplían hasta A1 Movers. Se practica la comprensión de conversaciones sencillas, cuentos breves y descripciones de hechos, incluidas secuencias de acontecimientos, pertenencia y relaciones sencillas.',
    },
    advanced: {
      sectionTitle: 'Libros de nivel avanzado · Flyers',
      shortLabel: 'Avanzado · Flyers',
      summary:
        'Comprender narraciones sencillas, detalles concretos y relaciones entre acontecimientos, aunque algunas palabras sean nuevas',
      description:
        'El vocabulario y la gramática se amplían hasta A2 Flyers. Se practica la comprensión de cuentos breves con tiempos narrativos, descripciones concretas de personas y hechos, y razones, secuencias y cambios claros.',
    },
  },
  'zh-Hant': {
    beginner: {
      sectionTitle: '初級繪本 · Starters',
      shortLabel: '初級 · Starters',
      summary: '藉助圖畫理解簡單句、具體描述和極短故事',
      description:
        '詞彙與語法範圍對應 Pre A1 Starters。以具體詞彙、簡短句子和清楚的圖畫線索為主，練習理解熟悉的人物、物品、動作和位置。',
    },
    intermediate: {
      sectionTitle: '中級繪本 · Movers',
      shortLabel: '中級 · Movers',
      summary: '藉助圖畫理解熟悉主題的簡單故事和短篇事實描述',
      description: '詞彙與語法累計對應 A1 Movers。練習理解簡單對話、短篇故事和事實描述，梳理清楚的事件順序、人物歸屬及簡單關聯。',
    },
    advanced: {
      sectionTitle: '高階繪本 · Flyers',
      shortLabel: '高階 · Flyers',
      summary: '理解簡單敘事、具體細節和事件關係，即使不認識個別詞，仍能理解短文',
      description:
        '詞彙與語法累計對應 A2 Flyers。練習理解帶有敘事時態的簡短故事、人物與事件的具體描述，以及清楚的原因、順序和前後變化。',
    },
  },
  it: {
    beginner: {
      sectionTitle: 'Libri di livello base · Starters',
      shortLabel: 'Base · Starters',
      summary: 'Comprendere frasi semplici, descrizioni concrete e storie molto brevi con l’aiuto delle immagini',
      description:
        'Il lessico e la grammatica corrispondono a Pre A1 Starters. Si esercita la comprensione di persone, oggetti, azioni e posizioni con parole concrete, frasi brevi e immagini chiare.',
    },
    intermediate: {
      sectionTitle: 'Libri di livello intermedio · Movers',
      shortLabel: 'Intermedio · Movers',
      summary: 'Comprendere storie semplici e brevi descrizioni di fatti su argomenti familiari con l’aiuto delle immagini',
      description:
        'Il lessico e la grammatica si ampliano fino ad A1 Movers. Si esercita la comprensione di conversazioni semplici, storie brevi e descrizioni di fatti, incluse sequenze di eventi, appartenenza e relazioni semplici.',
    },
    advanced: {
      sectionTitle: 'Libri di livello avanzato · Flyers',
      shortLabel: 'Avanzato · Flyers',
      summary: 'Comprendere narrazioni semplici, dettagli concreti e relazioni tra eventi, anche con alcune parole nuove',
      description:
        'Il lessico e la grammatica si ampliano fino ad A2 Flyers. Si esercita la comprensione di storie brevi con tempi narrativi, descrizioni concrete di persone e fatti, e ragioni, sequenze e cambiamenti chiari.',
    },
  },
  'pt-BR': {
    beginner: {
      sectionTitle: 'Livros de nível iniciante · Starters',
      shortLabel: 'Iniciante · Starters',
      summary: 'Compreender frases simples, descrições concretas e histórias muito curtas com o apoio das imagens',
      description:
        'O vocabulário e a gramática correspondem ao Pre A1 Starters. A compreensão de pessoas, objetos, ações e posições é praticada com palavras concretas, frases curtas e imagens claras.',
    },
    intermediate: {
      sectionTitle: 'Livros de nível intermediário · Movers',
      shortLabel: 'Intermediário · Movers',
      summary: 'Compreender histórias simples e descrições factuais curtas sobre temas familiares com o apoio das imagens',
      description:
        'O vocabulário e a gramática se ampliam até o A1 Movers. Pratica-se a compreensão de conversas simples, histórias curtas e descrições factuais, incluindo a ordem dos acontecimentos, pertencimento e relações simples.',
    },
    advanced: {
      sectionTitle: 'Livros de nível avançado · Flyers',
      shortLabel: 'Avançado · Flyers',
      summary:
        'Compreender narrativas simples, detalhes concretos e relações entre acontecimentos, mesmo com algumas palavras novas',
      description:
        'O vocabulário e a gramática se ampliam até o A2 Flyers. Pratica-se a compreensão de histórias curtas com tempos narrativos, descrições concretas de pessoas e fatos, e motivos, sequências e mudanças claros.',
    },
  },
};

/**
 * Asks for the language anew on each call, so a caller that keeps the returned string keeps the
 * old language after a switch and has to ask again when it draws. What comes back is the shared
 * table entry, not a copy.
 */
function textsOf(level: FennostradaLevel): LevelTexts {
  // The key must match exactly, region and capitals included: 'pt-BR' is found, 'pt' is not and
  // gets Chinese. The parentheses matter: the level is taken from whichever table was chosen,
  // whereas without them a translated language would return all its levels at once. For 'en' and
  // 'advanced' the label is 'Advanced · Flyers'; for 'zh-Hans', which has no key, it is '高级 ·
  // Flyers'.
  return (translations[currentText().locale] ?? chinese)[level];
}

/** All four in the language of the interface. */
export const bookshelfSectionTitle = (level: FennostradaLevel): string => textsOf(level).sectionTitle;
export const levelShortLabel = (level: FennostradaLevel): string => textsOf(level).shortLabel;
export const levelSummaryText = (level: FennostradaLevel): string => textsOf(level).summary;
export const levelDescriptionText = (level: FennostradaLevel): string => textsOf(level).description;
