/*
 * Lays out the call history, the followed call and the form for the next one, in columns or behind
 * tabs as the window allows. Most of it hangs on the selected id, which is set by picking a row,
 * by starting a call or by finding one under way on arrival. The live state is looked up by that
 * id, and together with the chosen tab it decides which panes show. Repeating a call goes the
 * other way: its record fills the draft, then the form comes to the front.
 */
import { History, Info, Phone, PhoneCall, Plus, RefreshCw } from 'lucide-react';
import { useEffect, useEffectEvent, useId, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { CallRecord } from '#shared/wire/calls.ts';
import { Button } from '#page/components/ui/button.tsx';
import { Empty } from '#page/components/ui/empty.tsx';
import { Tabs, TabsList, TabsTrigger } from '#page/components/ui/tabs.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { isLiveCall } from '#page/lib/calls/call-phase.ts';
import { useLiveCall } from '#page/lib/calls/use-live-call.ts';
import { cn } from '#page/lib/cn.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { CallDetails } from './call/call-details.tsx';
import { CallView } from './call/call-view.tsx';
import { useCallsLayout } from './calls-layout.ts';
import { CallHistory } from './history/call-history.tsx';
import { NewCallForm } from './new-call/new-call-form.tsx';
import { useCallDraft } from './new-call/use-call-draft.ts';
import { Pane } from './pane.tsx';
import type { Calls } from './use-calls.ts';
import { placedWith, useStartCall } from './use-start-call.ts';

/**
 * The layouts with tabs have a first row as high as its content, for the tabs. The zero minimum
 * lets a track get smaller than its content, so that a long line can't push the grid wider than
 * the window.
 */
const COLUMNS = {
  three:
    'grid-cols-[300px_minmax(0,1fr)_380px] grid-rows-[minmax(0,1fr)] min-[2560px]:grid-cols-[360px_minmax(0,1fr)_460px]',
  two: 'grid-cols-[280px_minmax(0,1fr)] grid-rows-[auto_minmax(0,1fr)]',
  one: 'grid-cols-[minmax(0,1fr)] grid-rows-[auto_minmax(0,1fr)]',
};

type Tab = 'history' | 'new' | 'call';

/** The calls before, the one that is followed, and the next one: side by side, or behind tabs where there is no room. */
export function CallsDesk({ calls: { readiness, settings, list } }: { calls: Calls }) {
  const { t } = useTranslation();
  const layout = useCallsLayout();
  const tabId = useId();
  const { data: profiles } = useProfiles();

  // Only the id is kept. The record is found in the list on each render, so it is as fresh as the
  // last answer.
  const [selectedId, setSelectedId] = useState<string | null>(null);
  // The last choice, which may name a tab that the present layout lacks. What really shows is
  // worked out from it further down.
  const [chosenTab, setTab] = useState<Tab>('new');
  const next = useCallDraft(settings.data);
  /** Something was done here before it was known whether a call goes on. */
  const [busy, setBusy] = useState(false);
  // Turns true once, with the first answer since mounting, so that later refetches don't pull the
  // person over to another call.
  const [arrived, setArrived] = useState(false);

  const callPane = useRef<HTMLElement>(null);
  const formPane = useRef<HTMLElement>(null);

  function select({ id }: CallRecord) {
    setSelectedId(id);
    setTab('call');
  }
  /** The call takes the place of what was pressed. */
  function goTo(call: CallRecord) {
    // The pane has to be on show before it can take the focus. Without the flush, React would
    // update the page only after the focus call had run.
    flushSync(() => select(call));
    callPane.current?.focus();
  }
  // Whoever comes back while a call goes on must be able to hang up at once.
  const goingOn = list.data?.find(isLiveCall);
  // What was known at the last visit says nothing of now.
  if (!arrived && list.isFetchedAfterMount && list.isSuccess) {
    // Setting state while rendering makes React render again at once, and this flag keeps it from
    // looping. The call under way is opened only if nothing has been picked or typed in the
    // meantime.
    setArrived(true);
    if (goingOn && !busy && !selectedId) select(goingOn);
  }

  const live = useLiveCall(
    selectedId,
    list.data?.find(({ id }) => id === selectedId),
  );
  const following = live.call !== null && !live.state.ended;
  // The body is the active element when the focused one has been removed. Focus that sits anywhere
  // else, as in the form, is left where it is.
  const keepFocus = useEffectEvent(() => {
    if (document.activeElement === document.body) callPane.current?.focus({ preventScroll: true });
  });
  useEffect(() => {
    // The button that had it is gone.
    if (live.state.ended) keepFocus();
  }, [live.state.ended]);
  // The call to point to when it isn't the one in view. If A is selected and has ended while B
  // goes on, this is B; while A itself is still followed, it is undefined.
  const elsewhere = following || goingOn?.id === selectedId ? undefined : goingOn;
  // The record's own limit comes first. Until there is one, what placedWith holds for the selected
  // id stands in.
  const maxMinutes = live.call?.max_minutes ?? (selectedId ? placedWith(selectedId)?.max_minutes : undefined);
  const { starting, start, cancel } = useStartCall(goTo);

  // As in goTo, the form has to be on show before its first input can take the focus.
  function prepareNext() {
    flushSync(() => setTab('new'));
    formPane.current?.querySelector('input')?.focus();
  }

  // History has its own column unless there is just one, so with more room a choice of it falls
  // back to the form. The choice itself is kept: when the window narrows again, history is back.
  const tab = layout !== 'one' && chosenTab === 'history' ? 'new' : chosenTab;
  const tabs = layout === 'one' ? (['history', 'new', 'call'] as const) : (['new', 'call'] as const);
  const wide = layout === 'three';
  // Gives a tab and its pane the same id. It is undefined where a pane has no tab: for all of them
  // in three columns, and for history in two.
  const tabOf = (name: Tab) => (wide || !tabs.some((one) => one === name) ? undefined : `${tabId}-${name}`);
  const inSecondColumn = layout === 'two' && 'col-start-2 row-start-2';
  // With three columns, the details and the form take turns in the last one. At first "new" is
  // chosen, so the form shows; selecting a call brings the details.
  const detailed = tab === 'call' && selectedId !== null;
  // Built once for two places: a pane of its own in three columns, otherwise the lead of the call
  // view.
  const details = (
    <CallDetails
      live={live}
      voiceName={profiles?.find(({ id }) => id === live.call?.profile_id)?.name}
      onCallAgain={(call) => {
        // The draft is filled first, so that the form already holds the old call when it gets the
        // focus.
        next.repeat(call);
        prepareNext();
      }}
    />
  );
  const labels = { history: t('calls.history'), new: t('calls.new_call'), call: t('calls.call') };
  return (
    <div data-layout={layout} className={cn('grid page-part flex-1', COLUMNS[layout])}>
      {!wide && (
        <Tabs
          value={tab}
          onValueChange={(chosen: Tab) => {
            // Pressing the call tab while another call goes on opens that one, not the one looked
            // at last.
            if (chosen === 'call' && elsewhere) select(elsewhere);
            else setTab(chosen);
          }}
          className={cn('border-b px-4 py-2', layout === 'two' && 'col-start-2 row-start-1')}
        >
          <TabsList aria-label={t('calls.title')} className={cn(layout === 'two' && 'self-start')}>
            {tabs.map((name) => (
              <TabsTrigger key={name} value={name} id={tabOf(name)}>
                {labels[name]}
                {name === 'call' && (elsewhere ?? following) && (
                  <span className="size-1.5 animate-pulse rounded-full bg-primary">
                    <span className="sr-only">{t('calls.live')}</span>
                  </span>
                )}
              </TabsTrigger>
            ))}
          </TabsList>
        </Tabs>
      )}
      <Pane
        title={labels.history}
        icon={<History />}
        actions={
          <IconTool label={t('common.refresh')} onClick={() => void list.refetch()}>
            <RefreshCw className={cn(list.isFetching && 'animate-spin')} />
          </IconTool>
        }
        tab={tabOf('history')}
        shown={layout !== 'one' || tab === 'history'}
        className={cn(
          'bg-sidebar text-sidebar-foreground',
          layout !== 'one' && 'border-e border-sidebar-border',
          layout === 'two' && 'col-start-1 row-span-2 row-start-1',
        )}
      >
        <CallHistory
          calls={list.data ?? []}
          loading={!list.data}
          selectedId={selectedId}
          onSelect={layout === 'one' ? goTo : select}
        />
      </Pane>
      <Pane
        title={labels.call}
        icon={<Phone />}
        tab={tabOf('call')}
        shown={wide || tab === 'call'}
        ref={callPane}
        className={cn(inSecondColumn)}
      >
        {selectedId ? (
          <CallView live={live} lead={!wide && details} maxMinutes={maxMinutes} />
        ) : (
          <Empty icon={<Phone />} className="m-auto">
            <p className="text-base font-semibold text-foreground">{t('calls.no_call_title')}</p>
            <p>{t('calls.no_call_body')}</p>
          </Empty>
        )}
      </Pane>
      {wide && detailed && (
        <Pane
          title={t('calls.details')}
          icon={<Info />}
          actions={
            <Button variant="outline" size="sm" onClick={prepareNext}>
              <Plus aria-hidden />
              {labels.new}
            </Button>
          }
          shown
          className="border-s"
        >
          <div className="relative page-scroll flex-1 p-4">{details}</div>
        </Pane>
      )}
      <Pane
        title={labels.new}
        icon={<PhoneCall />}
        tab={tabOf('new')}
        shown={wide ? !detailed : tab === 'new'}
        ref={formPane}
        className={cn(wide && 'border-s', inSecondColumn)}
      >
        <NewCallForm
          draft={next.draft}
          onChange={(draft) => {
            // Any change in the form counts as being busy, so a call found by the first answer no
            // longer takes over the view.
            setBusy(true);
            next.change(draft);
          }}
          voices={next.voices}
          disclosureTemplate={next.firstWords}
          ready={Boolean(readiness.data?.length) && readiness.data!.every(({ ok }) => ok)}
          starting={starting}
          onStart={(request) => start(next.withFirstWords(request), next.goOn)}
          onCancel={cancel}
        />
      </Pane>
    </div>
  );
}
