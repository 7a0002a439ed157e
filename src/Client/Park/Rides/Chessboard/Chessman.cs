/*
 * Draws one piece and moves it in a straight line between two points. CreateChessman builds a
 * parent object that carries this component and hangs the coloured model below it. Gobang then
 * calls TweenToTarget, and OnFrame advances the flight until it ends.
 */
namespace Client;

/// <summary>A piece on one of the park's chessboards, or in a player's hand.</summary>
public sealed class Chessman : AdvanceComponent
{
    private const string WhiteChessmanPrefabPath = "Assets/Art_Demo/Environment/RomanticPark/Prefabs/Gobang2.prefab";
    private const string BlackChessmanPrefabPath = "Assets/Art_Demo/Environment/RomanticPark/Prefabs/Gobang1.prefab";

    private bool isTween;
    private float tweenTimer;
    private float tweenDuration;
    private Vector3 tweenStartPos;
    private Vector3 tweenEndPos;
    private Action? callback;

    public long ID { get; private set; }

    public bool IsWhiteSide { get; private set; }

    public static Chessman CreateChessman(long id, bool isWhite)
    {
        var thing = new SceneObject("Chessman");
        thing.SetParent(SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.ChessmanRootGO);
        var chessman = thing.Add<Chessman>();
        chessman.Setup(id, isWhite);
        ResourceManager.Instance.LoadSceneObject(isWhite ? WhiteChessmanPrefabPath : BlackChessmanPrefabPath)?.SetParent(thing);
        return chessman;
    }

    public void Setup(long id, bool isWhite) => (ID, IsWhiteSide) = (id, isWhite);

    /// <summary>
    /// Replaces a flight that is still running: the new one starts from the piece's current
    /// position, and the old callback is dropped without being called.
    /// </summary>
    public void TweenToTarget(Vector3 target, float duration, Action? callback = null)
    {
        (isTween, tweenTimer, tweenDuration) = (true, 0, duration);
        (tweenStartPos, tweenEndPos, this.callback) = (Transform.Position, target, callback);
    }

    protected override void OnFrame()
    {
        if (!isTween) return;
        tweenTimer += World.Time.Delta;
        // With a duration of 0.2 and 0.05 elapsed, the share is 0.25. A duration of zero gives 1,
        // so the piece jumps to its target in the next frame.
        var share = tweenDuration > 0 ? Math.Clamp(tweenTimer / tweenDuration, 0, 1) : 1;
        Transform.Position = Vector3.Lerp(tweenStartPos, tweenEndPos, share);
        if (share < 1) return;
        // Cleared before the callback, so that the callback can start another flight.
        isTween = false;
        callback?.Invoke();
    }
}
