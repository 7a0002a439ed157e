/*
 * Shows short-lived effects in front of the board, and collects the squares or pieces that lie in
 * a line. Effects are created, moved to a common depth and handed to End, which schedules their
 * destruction, so callers needn't clean up. The line methods pass a function from step number to
 * square into Line or Pieces, which walk from step 0 until the board ends or a square blocks the
 * way.
 */
using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Core;

/// <summary>Shows short effects on the match-three board, and finds the rows and columns that special pieces clear.</summary>
public sealed partial class LevelManager
{
    private const float EffectDepth = -1;
    private const float ScoreTime = 0.6f;

    public Template? stripesEffect;
    public Template? popupScore;

    public void CreateColorSquare(Square square) => square.GenItem(falling: true, ItemsTypes.NONE, -1);

    public void StripedShow(SceneObject effectOrigin, bool horizontal)
    {
        if (stripesEffect?.CreateObject() is not { } flash) return;
        flash.Transform.Position = effectOrigin.Transform.Position with { Z = EffectDepth };
        // The effect is drawn for a row, so a column needs a quarter turn.
        if (!horizontal) flash.Transform.LocalAngles = new Vector3(0, 0, 90);
        End(flash, 1);
    }

    public void ShowPopupScore(int points, Vector3 position, int color)
    {
        // Zero or negative points show nothing.
        if (points <= 0 || popupScore?.CreateObject() is not { } popup) return;
        popup.Transform.Position = position with { Z = EffectDepth };
        popup.GetBelow<TextInWorld>()?.Text = points.ToString(global::System.Globalization.CultureInfo.InvariantCulture);
        End(popup, ScoreTime);
    }

    /// <summary>Returns the squares of a row, from left to right.</summary>
    public List<Square> GetRowSquare(int row) => Line(step => field?.GetSquare(step, row));

    public List<Square> GetColumnSquare(int col) => Line(step => field?.GetSquare(col, step));

    /// <summary>Returns the pieces in the same row as a square, from the square outwards in both directions.</summary>
    public List<Item> GetRow(Square square) =>
        [
            .. Pieces(step => field?.GetSquare(square.col + step, square.row)),
            .. Pieces(step => field?.GetSquare(square.col - step, square.row))
        ];

    /// <summary>
    /// Both walks start at step 0, so the square's own piece is listed twice. From row 2 of a full
    /// column with five rows, the order is 2, 3, 4, 2, 1, 0. Callers must cope with the duplicate.
    /// </summary>
    public List<Item> GetColumn(Square square) =>
        [
            .. Pieces(step => field?.GetSquare(square.col, square.row + step)),
            .. Pieces(step => field?.GetSquare(square.col, square.row - step))
        ];

    /// <summary>Returns a square and its neighbours, including the diagonal ones.</summary>
    public List<Square> GetSquaresAroundSquare(Square square)
    {
        var around = new List<Square>();
        // Covers three by three positions, the centre included. Positions without a square are
        // skipped, and blocking squares are not checked here.
        for (var row = square.row - 1; row <= square.row + 1; row++)
            for (var col = square.col - 1; col <= square.col + 1; col++)
                if (field?.GetSquare(col, row) is { } neighbor) around.Add(neighbor);
        return around;
    }

    /// <summary>Shows an effect from the mini-game's own folder.</summary>
    /// <param name="duration">Seconds until the effect disappears.</param>
    internal SceneObject? ShowEffect(string path, Vector3 position, float duration) =>
        Show(SubGameEliminate.Load<Template>(path)?.CreateObject(), position, duration);

    internal SceneObject? ShowEffectFromFullPath(string path, Vector3 position, float duration) =>
        Show(ResourceManager.Instance.LoadSceneObject(path), position, duration);

    /// <summary>
    /// Returns null if there was no effect to create. Otherwise the caller may still adjust the
    /// effect, but only until its time is up.
    /// </summary>
    private static SceneObject? Show(SceneObject? effect, Vector3 position, float durationSeconds)
    {
        if (effect is null) return null;
        effect.Transform.Position = position with { Z = EffectDepth };
        End(effect, durationSeconds);
        return effect;
    }

    /// <summary>
    /// DestroyAfter takes whole milliseconds, so 0.6 seconds becomes 600.
    /// </summary>
    private static void End(SceneObject effect, float delaySeconds) => effect.DestroyAfter((int)(delaySeconds * 1000));

    private List<Square> Line(Func<int, Square?> getSquareAtStep)
    {
        var line = new List<Square>();
        // A square for which IsNone is true is left out but doesn't end the walk. A blocking
        // square at step 3 ends it, leaving steps 0 to 2 at most.
        for (var step = 0; getSquareAtStep(step) is { } square && !BlocksStripedEffect(square); step++)
            if (!square.IsNone()) line.Add(square);
        return line;
    }

    private List<Item> Pieces(Func<int, Square?> getSquareAtStep)
    {
        var line = new List<Item>();
        // Squares without a piece are passed over, so pieces beyond a gap still count.
        for (var step = 0; getSquareAtStep(step) is { } square && !BlocksStripedEffect(square); step++)
            if (square.Item is { } item) line.Add(item);
        return line;
    }

    /// <summary>
    /// Squares of this type stop a walk only if the setting is on. Otherwise lines run straight
    /// through them.
    /// </summary>
    private bool BlocksStripedEffect(Square square) =>
        AdditionalSettings.StripedStopByUndestroyable && square.type == Level.SquareTypes.UndestrBlock;
}
