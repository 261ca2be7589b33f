import android.graphics.Color;
import android.os.Bundle;
import androidx.core.graphics.Insets;
import androidx.core.view.ViewCompat;
import androidx.core.view.WindowInsetsCompat;
import androidx.core.view.WindowInsetsCompat.Type;
import com.getcapacitor.BridgeActivity;

/** Keeps the page above the navigation bar. From Android 15 on, it would otherwise extend behind that. */
public class MainActivity extends BridgeActivity {
    @Override
    public void onCreate(Bundle state) {
        super.onCreate(state);
        ViewCompat.setOnApplyWindowInsetsListener(findViewById(android.R.id.content), (around, insets) -> {
            Insets bars = insets.getInsets(Type.navigationBars() | Type.displayCutout());
            around.setPadding(bars.left, 0, bars.right, bars.bottom);
            around.setBackgroundColor(Color.WHITE);
            return WindowInsetsCompat.CONSUMED;
        });
    }
}
