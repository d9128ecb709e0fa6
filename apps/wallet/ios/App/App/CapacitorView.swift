import SwiftUI
import Capacitor
import WebKit

public struct CapacitorView: UIViewControllerRepresentable {
    public func makeUIViewController(context: Context) -> CAPBridgeViewController {
        WalletViewController()
    }

    public func updateUIViewController(_ vc: CAPBridgeViewController, context: Context) {}
}

/// Registers the app's own Capacitor plugins, and keeps all plugins from framed pages.
class WalletViewController: CAPBridgeViewController {
    override func capacitorDidLoad() {
        bridge?.registerPluginInstance(CloudStorePlugin())
        bridge?.registerPluginInstance(PushNoticesPlugin())

        let messages = webView!.configuration.userContentController
        let capacitor = webView!.navigationDelegate as! WKScriptMessageHandler
        messages.removeScriptMessageHandler(forName: "bridge")
        messages.add(MainFrameOnly(capacitor), name: "bridge")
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
