import angular from 'angular-eslint';
import baselineJs from 'eslint-plugin-baseline-js';
import { defineConfig, globalIgnores } from 'eslint/config';
import { dirname, join, relative, resolve, sep } from 'node:path';
import tseslint from 'typescript-eslint';

/** A folder of the app imports only from those above it in this list. The root files of `app/` may import from all. */
const folderOrder = [
  'core/helpers',
  'core/native',
  'core/platform',
  'core/account',
  'core/reporting',
  'core/ui',
  'features/unlock',
  'features/onboarding',
  'features/certificates/reading',
  'features/certificates/product-summary',
  'features/certificates/sending',
  'features/certificates/brands',
  'features/certificates/indexing',
  'features/certificates/owned',
  'features/certificates/promised',
  'features/certificates/news',
  'features/badges',
  'features/backup',
  'features/custodial',
  'features/rooms',
  'features/brand-links',
  'features/dapps',
  'features/incoming-links',
  'features/scan',
  'features/messages',
  'features/passport',
  'features/collection',
  'features/settings',
  'shell',
];

const app = join(import.meta.dirname, 'apps/wallet/src/app');

/** What lies outside `app/` (config, environments) comes before all folders, the root files after them. */
function placeOf(file) {
  const path = relative(app, file).replaceAll(sep, '/');
  if (path.startsWith('../')) return { name: dirname(path).replaceAll('../', ''), rank: -1 };
  if (!path.includes('/')) return { name: 'the root of the app', rank: folderOrder.length };
  const rank = folderOrder.findIndex((folder) => path.startsWith(`${folder}/`));
  return rank < 0 ? undefined : { name: folderOrder[rank], rank };
}

const folderOrderRule = {
  create(context) {
    const own = placeOf(context.filename);
    if (!own) return { Program: (node) => context.report({ node, message: 'Add this folder to `folderOrder`.' }) };

    const check = ({ source }) => {
      if (!source?.value?.startsWith('.')) return;
      const imported = placeOf(resolve(dirname(context.filename), source.value));
      if (!imported || imported.rank <= own.rank) return;
      const message = `${own.name} must not import from ${imported.name}: publish a stream for it to listen to.`;
      context.report({ node: source, message });
    };
    return { 'ImportDeclaration, ImportExpression, ExportAllDeclaration, ExportNamedDeclaration': check };
  },
};

// The patterns below apply to static imports only, not to `import()`.
const components = {
  regex: String.raw`\.(page|component)$`,
  allowTypeImports: true,
  message: 'A service or guard loads a component by import() when it opens it, to keep the first screen small.',
};
const plugins = {
  regex: '^(@capacitor|@capacitor-community|@capgo|@aparajita)/|^capacitor-',
  message: "Ask an injectable of core/native/: it also knows the browser's answer.",
};
const walletConnect = {
  regex: '^@walletconnect/',
  message: 'Only features/dapps/v2/ knows the library of WalletConnect 2.',
};
const outsideWorld = {
  regex: '^@zerlin/(sandbox|e2e)|(^|/)(sandbox|e2e)/',
  message: 'Only tests and commands know the sandbox.',
};
const wallet = { regex: '^wallet(/|$)|(^|/)apps/wallet/', message: 'A package knows nothing of the wallet.' };

// Its index is one piece: whoever imports it brings every part that any page uses into the first screen.
const ionicIndex = {
  regex: '^@ionic/angular$',
  allowTypeImports: true,
  message: "Import each part by an entry of its own, like '@ionic/angular/ion-button'.",
};

const heavyIonicEntries = {
  regex: '^@ionic/angular/(ion-tabs|provide)$',
  message: 'It brings other Ionic parts into the first screen: use `TabsComponent` or `provideIonic` of shell/.',
};

const overlayControllers = {
  regex: '^@ionic/angular/(alert|modal|popover|toast)-controller$',
  message: 'Open a dialog by `Dialogs`, close it by its `DialogRef`, show toasts and alerts by `ToasterService`.',
};

const componentIndex = {
  regex: '^@zerlinprivate/wallet-shared-components$',
  allowTypeImports: true,
  message: "It brings every component into the first screen: loader, toasts and the like come from its entry 'frame'.",
};

const importsWithout = (...patterns) => ({
  'no-restricted-imports': ['error', { patterns: [ionicIndex, heavyIonicEntries, overlayControllers, ...patterns] }],
});

// A selector's pattern can't hold a slash, so that is written as \u002F.
const hostName = String.raw`/^(https?|wss?):\u002F\u002F[^\u002F$]|^[\w-]+(\.[\w-]+)*\.(app|ch|com|dev|eu|io|net|org|localhost)(:\d+)?(\u002F|$)/i`;

const hostMessage = 'Host names stand in packages/deployment.';

/** Newer elsewhere, but in the oldest browsers that the wallet runs in: iOS 16 and Chrome 110. */
const interfacesWeHave = [
  'abortsignal-timeout',
  'array-by-copy',
  'async-clipboard',
  'autonomous-custom-elements',
  'canvas-2d-willreadfrequently',
  'document-write',
  'inert',
  'intl-segmenter',
  'media-capture',
  'window',
];

export default defineConfig(
  globalIgnores(['**/dist', '**/dist-web', '**/.angular', '**/.cache', 'apps/wallet/{android,ios,release}']),
  {
    files: ['**/*.ts'],
    extends: [tseslint.configs.strict, tseslint.configs.stylistic],
    languageOptions: { parserOptions: { projectService: true, tsconfigRootDir: import.meta.dirname } },
    rules: {
      '@typescript-eslint/await-thenable': 'error',
      '@typescript-eslint/no-floating-promises': 'error',
      '@typescript-eslint/no-misused-promises': ['error', { checksVoidReturn: false }],
      '@typescript-eslint/no-non-null-assertion': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
      '@typescript-eslint/only-throw-error': 'error',
      '@typescript-eslint/switch-exhaustiveness-check': 'error',
      // A module of the framework is a class without members.
      '@typescript-eslint/no-extraneous-class': ['error', { allowWithDecorator: true }],
      eqeqeq: ['error', 'always', { null: 'ignore' }],
    },
  },

  {
    files: ['apps/wallet/src/**/*.ts', 'packages/wallet-shared-components/src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      '@angular-eslint/component-class-suffix': [
        'error',
        { suffixes: ['Component', 'Page', 'Modal', 'Popover', 'Mnemonic'] },
      ],
      '@angular-eslint/prefer-standalone': 'off', // the root component is declared by its module
    },
  },
  {
    files: ['apps/wallet/src/{app,config,environments}/**/*.ts'],
    ignores: ['**/*.spec.ts'],
    plugins: { wallet: { rules: { 'folder-order': folderOrderRule } } },
    rules: { 'wallet/folder-order': 'error' },
  },
  { files: ['apps/wallet/src/**/*.ts'], rules: importsWithout(plugins, walletConnect, outsideWorld) },
  {
    files: ['apps/wallet/src/**/*.ts'],
    ignores: ['**/*.{page,component,directive,module}.ts'],
    rules: importsWithout(componentIndex, components, plugins, walletConnect, outsideWorld),
  },
  {
    files: ['apps/wallet/src/app/core/native/**/*.ts'],
    rules: importsWithout(componentIndex, components, walletConnect, outsideWorld),
  },
  {
    files: ['apps/wallet/src/app/features/dapps/v2/**/*.ts'],
    rules: importsWithout(componentIndex, components, plugins, outsideWorld),
  },
  { files: ['packages/**/*.ts'], rules: importsWithout(wallet, plugins, outsideWorld) },
  { files: ['**/*.spec.ts', 'packages/*/{bench,test}/**/*.ts'], rules: { 'no-restricted-imports': 'off' } },

  {
    files: ['apps/wallet/src/**/*.ts', 'packages/**/*.ts'],
    ignores: ['**/*.spec.ts', 'packages/*/{bench,test}/**'],
    plugins: { 'baseline-js': baselineJs },
    rules: {
      'baseline-js/use-baseline': [
        'error',
        {
          available: 2022,
          includeWebApis: { preset: 'type-aware' },
          includeJsBuiltins: { preset: 'type-aware' },
          ignoreFeatures: interfacesWeHave,
        },
      ],
    },
  },

  {
    files: ['apps/wallet/src/**/*.ts', 'packages/**/*.ts'],
    ignores: ['packages/deployment/**', '**/*.spec.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        ...[`Literal[value=${hostName}]`, `TemplateElement[value.raw=${hostName}]`].map((selector) => ({
          selector,
          message: hostMessage,
        })),
      ],
    },
  },

  {
    files: ['**/*.html'],
    ignores: ['**/index.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
    rules: {
      'no-restricted-syntax': [
        'error',
        { selector: `TextAttribute[name!=/xmlns/][value=${hostName}]`, message: hostMessage },
      ],
    },
  },
);
