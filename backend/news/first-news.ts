import type { Book, Library } from '../library/library';

/** The address under which books are shared; the app opens it by itself. */
const addressOf = ({ key }: Book): string => `https://www.fennostrada.cn/app/learn/${key}`;

/** What a new service tells, until somebody writes more. */
export function firstNotifications({ books }: Library): readonly object[] {
  const newest = books.at(-1);
  return [
    {
      id: 1,
      title: { zh: '欢迎来到绘本世界', en: 'Welcome to the bookshelf' },
      content: {
        zh: [
          '很高兴和你们一起读英语绘本！第一次打开时，可以这样开始：',
          '1. 在书架上让孩子挑一本喜欢的封面。\n2. 点一句话，就能听到它怎么读。\n3. 点一个单词，看看它的意思，喜欢就收进生词本。',
          '每天几分钟就很好。**不用着急，也不用每个词都认识。**',
          '有问题随时在“我的”里找客服。',
        ].join('\n\n'),
        en: [
          'How nice to read with you! Here is a good way to begin:',
          '1. Let your child choose a cover on the bookshelf.\n2. Tap a sentence to hear it.\n3. Tap a word to see what it means, and keep the ones you like in the wordbook.',
          'A few minutes a day are plenty. **There is no hurry, and nobody needs to know every word.**',
          'If anything is unclear, write to support under “Me”.',
        ].join('\n\n'),
      },
    },
    ...(newest
      ? [
          {
            id: 2,
            title: { zh: `新绘本：${newest.source.title}`, en: `A new book: ${newest.source.title}` },
            content: {
              zh: `${newest.source.description['zh-Hans']}\n\n[现在就读](${addressOf(newest)})`,
              en: `${newest.source.description.en}\n\n[Read it now](${addressOf(newest)})`,
            },
            publishTime: new Date().toISOString(),
          },
        ]
      : []),
  ];
}
