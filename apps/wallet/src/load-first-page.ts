// The code of the tabs and the collection arrives while Angular starts. The router, which would ask for one after the
// other, asks again if this fails.
import('./app/shell/tab/tab.module').catch(() => undefined);
import('./app/features/collection/brand-list/brand-list.module').catch(() => undefined);
