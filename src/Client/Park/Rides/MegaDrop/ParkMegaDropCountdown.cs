/*
 * Counts down to EndTime on the server's clock. OnOpened shows the first number, and OnFrame
 * replaces it whenever a lower one is due, which also restarts the pulse. The window closes itself
 * once the time has passed or the player leaves the scene.
 */
namespace Client;

/// <summary>Shows the seconds until a ride or game begins.</summary>
public sealed class ParkMegaDropCountdown : UITopWindow<ParkMegaDropCountdown.Arg>
{
    private const float duration = 0.3f;
    private const float NumberWidth = 240;
    private const float NumberHeight = 220;
    private const string TickSound = "Assets/Art_Demo/Environment/Parkour/Sound/countdown_1.mp3";
    private const string Go = "Assets/Art_Demo/Environment/Parkour/Sound/countdown_2.mp3";

    public Text CountDownText;
    public Text ContentText;
    public UIRect Card;

    private Arg arg = new();
    private Transform animTrans;
    private float timer;
    private long lastDiff;

    /// <summary>
    /// Rounds down to whole seconds, so 2999 ms shows 2, and 0 stays for the last second.
    /// </summary>
    private long Left => (arg.EndTime - TimeUtil.GetServerTimeStampToMilliseconds_FromCache()) / 1000;

    protected override void OnOpened(Arg? arg)
    {
        this.arg = arg ?? new Arg();
        ContentText.Value = this.arg.Content;
        // Hide an empty text, so that the window is only as large as the number.
        ContentText.Object.IsActive = this.arg.Content.Length > 0;
        if (!ContentText.Object.IsActive) Card.Size = new Vector2(NumberWidth, NumberHeight);
        animTrans = CountDownText.Transform;
        animTrans.LocalScale = Vector3.One;
        timer = 0;
        Show(Left);
    }

    protected override void OnEnable() => EventDispatcher.Instance.AddListener<SceneType>(EventType.ExitScene, OnExitScene);

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    protected override void OnFrame()
    {
        if (arg.EndTime < TimeUtil.GetServerTimeStampToMilliseconds_FromCache())
        {
            End();
            return;
        }
        Pulse();
        var left = Left;
        // Only a lower number is shown, so the display never counts up if the clock is corrected
        // backwards.
        if (left >= lastDiff) return;
        timer = 0;
        Show(left);
        // Ticks at 3, 2 and 1, and plays the other sound at 0. The number shown on opening stays
        // silent, since it doesn't pass through here.
        if (arg.WithSound && left is >= 0 and <= 3) SoundManager.Instance.PlayEffectMusic(left > 0 ? TickSound : Go, volume: 0.1f);
    }

    private void OnExitScene(SceneType next) => End();

    private void End()
    {
        Close();
        Release();
    }

    private void Show(long seconds)
    {
        lastDiff = seconds;
        CountDownText.Value = seconds.ToString();
    }

    /// <summary>Makes each new number grow, and shrink back to its normal size.</summary>
    private void Pulse()
    {
        if (timer >= duration) return;
        timer += World.Time.Delta;
        // Runs from 0 to 2, up and back down. At 0.15 it is 1 and the scale 1.5, and at 0.3 the
        // scale is 1 again.
        var x = Maths.Lerp(0, 2, timer / duration);
        animTrans.LocalScale = Vector3.One * (1 + 0.5f * (x <= 1 ? x : 2 - x));
    }

    public sealed class Arg
    {
        public string Content = "";

        /// <summary>When the countdown ends, in milliseconds of server time.</summary>
        public long EndTime;

        /// <summary>
        /// Off unless the caller asks for it. The drop tower leaves it off and plays its own ticks.
        /// </summary>
        public bool WithSound;
    }
}
