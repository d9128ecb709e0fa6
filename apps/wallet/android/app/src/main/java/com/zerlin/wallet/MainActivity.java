package com.zerlin.wallet;

import android.content.Intent;
import android.os.Build;
import android.os.Bundle;
import android.webkit.WebView;
import androidx.activity.EdgeToEdge;
import com.getcapacitor.BridgeActivity;
import com.getcapacitor.PluginHandle;
import com.getcapacitor.WebViewListener;
import ee.forgr.capacitor.social.login.GoogleProvider;
import ee.forgr.capacitor.social.login.ModifiedMainActivityForSocialLoginPlugin;
import ee.forgr.capacitor.social.login.SocialLoginPlugin;

public class MainActivity extends BridgeActivity implements ModifiedMainActivityForSocialLoginPlugin {

    private boolean isOnScreen = false;

    @Override
    protected void onCreate(Bundle savedInstanceState) {
        // If Android has ended the app, it hands over the old link again. A new one comes by onNewIntent.
        boolean isFromRecents = (getIntent().getFlags() & Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0;
        if (savedInstanceState != null || isFromRecents) setIntent(new Intent(this, MainActivity.class));
        registerPlugin(SecretsOnDiskPlugin.class);
        registerPlugin(PreferencesOnDiskPlugin.class);
        registerPlugin(PhoneSettingsPlugin.class);
        registerPlugin(PushNoticesPlugin.class);
        registerPlugin(ScreenPicturesPlugin.class);
        bridgeBuilder.addWebViewListener(new AllowPicturesAfterReload());
        super.onCreate(savedInstanceState);
        EdgeToEdge.enable(this);
        // The app switcher would show whoever holds the phone a code that gives a product away.
        if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.TIRAMISU) setRecentsScreenshotEnabled(false);
    }

    @Override
    public void onResume() {
        super.onResume();
        isOnScreen = true;
    }

    @Override
    public void onStop() {
        super.onStop();
        isOnScreen = false;
    }

    /** By itself the deep-link service starts no session for a link that comes while the app is on the screen. */
    @Override
    protected void onNewIntent(Intent intent) {
        if (isOnScreen && intent.getData() != null) intent.putExtra("branch_force_new_session", true);
        super.onNewIntent(intent);
    }

    /** A page that reloads while it shows a recovery phrase can't allow pictures again. */
    private class AllowPicturesAfterReload extends WebViewListener {

        @Override
        public void onPageCommitVisible(WebView view, String url) {
            ScreenPicturesPlugin.allow(MainActivity.this);
        }
    }

    /** Forwards the result of Google's Drive consent screen to the social login plugin. */
    @Override
    protected void onActivityResult(int requestCode, int resultCode, Intent data) {
        super.onActivityResult(requestCode, resultCode, data);
        if (requestCode < GoogleProvider.REQUEST_AUTHORIZE_GOOGLE_MIN) return;
        if (requestCode >= GoogleProvider.REQUEST_AUTHORIZE_GOOGLE_MAX) return;
        PluginHandle handle = getBridge().getPlugin("SocialLogin");
        if (handle != null && handle.getInstance() instanceof SocialLoginPlugin plugin) {
            plugin.handleGoogleLoginIntent(requestCode, data);
        }
    }

    /** Required by the marker interface that tells the social login plugin that results are forwarded. */
    @Override
    public void IHaveModifiedTheMainActivityForTheUseWithSocialLoginPlugin() {}
}
