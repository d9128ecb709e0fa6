// Tells what to update, in a browser that is too old for the wallet. Use no newer syntax than that of 2009 here.
(function () {
  var tables = { de: 'de', es: 'es', fr: 'fr-FR', it: 'it', ja: 'ja-JP', ko: 'ko-KR', pt: 'pt', ru: 'ru', zh: 'zh-CN' };
  var language = navigator.languages[0].replace(/^zh(?!-Hans).*(Hant|TW|HK|MO).*/i, 'zh-TW');
  var table = language === 'zh-TW' ? language : tables[language.slice(0, 2)] || 'en-US';
  var phone = window.Capacitor;

  var request = new XMLHttpRequest();
  request.open('GET', 'assets/i18n/' + table + '.json');
  request.onload = function () {
    var texts = JSON.parse(request.responseText).VersionApp;
    document.documentElement.lang = table;
    document.body.innerHTML =
      '<div role="alert" style="position: fixed; top: 0; right: 0; bottom: 0; left: 0; display: flex; flex-direction: column; ' +
      'justify-content: center; max-width: 340px; margin: auto; padding: 24px; color: #1f1d2e; font: 18px/1.5 sans-serif; ' +
      'text-align: center"><img src="assets/icon/favicon.svg" alt="" height="72"><p></p></div>';
    document.querySelector('p').textContent = phone ? texts.oldWebView : texts.oldBrowser;
    if (phone) phone.nativePromise('SplashScreen', 'hide');
  };
  request.send();
})();
