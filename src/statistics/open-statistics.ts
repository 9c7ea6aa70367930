import type { AudioRoom } from '../audio/open-audio';
import type { Core } from '../foundation/core';
import type { LearningRoom } from '../learning/open-learning';
import { laterPage } from '../ui/later-page';
import { page, type Room } from '../ui/room';
import type { WordbookStore } from '../words/wordbook-store';

const StatisticsTabPage = laterPage(
  async () => (await import('./statistics-tab-page')).StatisticsTabPage,
  'statistics',
  'practice',
);

interface StatisticsRoomNeeds {
  readonly audio: AudioRoom;
  readonly learning: LearningRoom;
  readonly wordbook: WordbookStore;
}

export function openStatistics(core: Core, { audio, learning, wordbook }: StatisticsRoomNeeds): Room {
  const flushActivity = () => Promise.all([audio.activity.flushAudioActivity(), learning.flush()]);
  const needs = { ...core, wordbook: wordbook.wordbook, flushActivity };
  return {
    pages: {
      statistics: page(StatisticsTabPage, ({ widgetTarget, widgetViewer, widgetEnvironment }) => ({
        needs,
        request: { target: widgetTarget, viewer: widgetViewer, environment: widgetEnvironment },
      })),
    },
  };
}
