/** The part of the browser's debugging protocol that the shell speaks. */
export interface Events {
  'Target.targetDestroyed': { targetId: string };
  'Target.targetCreated': { targetInfo: TargetInfo };
  'Runtime.bindingCalled': { name: string; payload: string; executionContextId: number };
  'Runtime.executionContextCreated': {
    context: { id: number; origin: string; auxData?: { frameId?: string; isDefault?: boolean } };
  };
  'Runtime.executionContextDestroyed': { executionContextId: number };
  'Runtime.executionContextsCleared': object;
  'Page.frameStartedNavigating': { frameId: string; url: string; navigationType: string };
  'Page.frameRequestedNavigation': { frameId: string; url: string };
  'Page.frameNavigated': {
    /**
     * The outermost frame has no parentId. The address comes without its fragment: `page.html` and
     * `#top` have to be joined to get `page.html#top`.
     */
    frame: { id: string; parentId?: string; url: string; urlFragment?: string; unreachableUrl?: string };
  };
  'Page.navigatedWithinDocument': { frameId: string; url: string };
  'Page.frameStartedLoading': { frameId: string };
  'Page.frameStoppedLoading': { frameId: string };
  'Page.loadEventFired': object;
  'Page.javascriptDialogOpening': { type: 'alert' | 'confirm' | 'prompt' | 'beforeunload' };
  /** The field is missing where a script asks for files without one. */
  'Page.fileChooserOpened': { backendNodeId?: number };
  'Fetch.requestPaused': { requestId: string; frameId: string; request: { url: string } };
  'Inspector.targetCrashed': object;
  'Page.screencastFrame': { data: string; sessionId: number };
  'Page.domContentEventFired': object;
}
/**
 * A page's targetId is also the id of its outermost frame, so the two can be compared. A frame
 * whose id is not among the targets is reached through the session of the page around it.
 */
export interface TargetInfo {
  targetId: string;
  type: string;
  url: string;
  openerId?: string;
}

/**
 * Session.send casts to these types and nothing checks them at run time, so an entry must match
 * what the browser really answers.
 */
export interface Results {
  'Target.getTargets': { targetInfos: TargetInfo[] };
  'Browser.getWindowForTarget': { windowId: number };
  'Target.attachToTarget': { sessionId: string };
  'Runtime.evaluate': Evaluation;
  'Page.navigate': { errorText?: string };
  'Page.createIsolatedWorld': { executionContextId: number };
  'DOM.resolveNode': { object: { objectId: string } };
  'Runtime.callFunctionOn': Evaluation;
  'DOM.describeNode': { node: { frameId?: string } };
  'Page.getNavigationHistory': { currentIndex: number; entries: { id: number; title: string }[] };
  'Target.createBrowserContext': { browserContextId: string };
  'Target.createTarget': { targetId: string };
  'Browser.getVersion': { userAgent: string };
  'Extensions.loadUnpacked': { id: string };
  'SystemInfo.getInfo': {
    gpu: { devices: { vendorId: number; deviceId: number; driverVersion?: string }[] };
  };
}
/**
 * A script that throws still gets an answer: send resolves, and the failure stands in
 * exceptionDetails. An objectId says that the result is an object left in the page, such as the
 * focused frame in selectedText.
 */
export interface Evaluation {
  result: { value?: unknown; objectId?: string };
  exceptionDetails?: { text: string; exception?: { description?: string; value?: unknown } };
}
/**
 * 'Page.navigate' gives `{ errorText?: string }`; 'Page.reload', which has no entry, gives
 * unknown, so its answer can't be read without a new entry.
 */
export type Result<Method extends string> = Method extends keyof Results ? Results[Method] : unknown;
