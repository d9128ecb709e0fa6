package com.zerlin.wallet;

import android.content.Context;
import android.content.SharedPreferences;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;

/**
 * The secure store answers before its file is written, and a full disk is no failure to it: the texts are there until
 * the app ends. This waits for the file.
 */
@CapacitorPlugin(name = "SecretsOnDisk")
public class SecretsOnDiskPlugin extends Plugin {

    private static final String FILE = "WSSecureStorageSharedPreferences";

    @PluginMethod
    public void save(PluginCall call) {
        SharedPreferences secrets = getContext().getSharedPreferences(FILE, Context.MODE_PRIVATE);
        // A change of nothing still writes what is not in the file yet.
        if (secrets.edit().commit()) {
            call.resolve();
        } else {
            call.reject("The phone has no room for it");
        }
    }
}
