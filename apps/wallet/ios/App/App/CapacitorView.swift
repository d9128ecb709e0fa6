import SwiftUI
import Capacitor
import WebKit

public struct CapacitorView: UIViewControllerRepresentable {
    public func makeUIViewController(context: Context) -> CAPBridgeViewController {
        WalletViewController()
    }

    public func updateUIViewController(_ vc: CAPBridgeViewController, context: Context) {}
}

/// Registers the app's own Capacitor plugins, keeps all plugins from framed pages, gives the clock the page's colour, and
/// covers the app while it is in the background.
class WalletViewController: CAPBridgeViewController {
    private lazy var launchScreen = UIStoryboard(name: "LaunchScreen", bundle: nil).instantiateInitialViewController()!

    override func capacitorDidLoad() {
        bridge?.registerPluginInstance(CloudStorePlugin())
        bridge?.registerPluginInstance(PushNoticesPlugin())

        let messages = webView!.configuration.userContentController
        let capacitor = webView!.navigationDelegate as! WKScriptMessageHandler
        messages.removeScriptMessageHandler(forName: "bridge")
        messages.add(MainFrameOnly(capacitor), name: "bridge")

        overrideUserInterfaceStyle = .light // the wallet has no dark look

        // A share sheet or Face ID makes the app inactive, which posts neither.
        let notices = NotificationCenter.default
        notices.addObserver(self, selector: #selector(cover), name: UIScene.didEnterBackgroundNotification, object: nil)
        notices.addObserver(
            self,
            selector: #selector(uncover),
            name: UIScene.willEnterForegroundNotification,
            object: nil
        )
        notices.addObserver(self, selector: #selector(clockTapped), name: .capacitorStatusBarTapped, object: nil)
    }

    /// iOS asks the window's root controller for the colour of the clock. That is SwiftUI's, which goes by the phone's dark
    /// mode. So this makes it refer iOS to the wallet's, which goes by the page.
    override func viewDidAppear(_ animated: Bool) {
        super.viewDidAppear(animated)
        guard let root = view.window?.rootViewController, root !== self, root.childForStatusBarStyle !== self else {
            return
        }
        let wallet: @convention(block) (UIViewController) -> UIViewController? = { [weak self] _ in self }
        class_replaceMethod(
            type(of: root),
            #selector(getter: UIViewController.childForStatusBarStyle),
            imp_implementationWithBlock(wallet),
            "@@:"
        )
        setNeedsStatusBarAppearanceUpdate()
    }

    /// Ionic then scrolls the page to its top.
    @objc private func clockTapped() {
        bridge?.triggerJSEvent(eventName: "statusTap", target: "window")
    }

    /// iOS then takes a picture for the app switcher. Whoever holds the phone must not find a recovery phrase in it, nor
    /// a code that gives a product away.
    @objc private func cover() {
        guard let window = view.window, let cover = launchScreen.view else { return }
        cover.frame = window.bounds
        cover.autoresizingMask = [.flexibleWidth, .flexibleHeight] // iOS also takes pictures in other orientations
        window.addSubview(cover)
    }

    @objc private func uncover() {
        launchScreen.viewIfLoaded?.removeFromSuperview()
    }
}

/// On iOS, Capacitor would also run the plugin calls of a page in an iframe, such as a brand's: that page could get at
/// the recovery phrase. On Android it refuses them itself.
private class MainFrameOnly: NSObject, WKScriptMessageHandler {
    private let capacitor: WKScriptMessageHandler

    init(_ capacitor: WKScriptMessageHandler) {
        self.capacitor = capacitor
    }

    func userContentController(_ messages: WKUserContentController, didReceive message: WKScriptMessage) {
        if message.frameInfo.isMainFrame {
            capacitor.userContentController(messages, didReceive: message)
        }
    }
}
