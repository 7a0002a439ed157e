/*
 * Turns reported pieces into copies of two hidden templates, and keeps them until ResetChessboard
 * clears the board for another round. The copies are indexed by piece id, which prevents
 * duplicates and lets the winning row find its pieces. OnStart records the camera views and
 * measures the cell size, so it has to run before pieces are placed. After that, OnFrame hands
 * each frame to DetectRayCast, which uses the same cell size and IsOccupation to turn a touch into
 * a move.
 */
using DefProto;
using Color = DefProto.Gobang.Types.Color;
using Piece = DefProto.Gobang.Types.Piece;

namespace Client;

/// <summary>The gobang board. It shows the pieces that the server reports, and sends the player's moves to the server.</summary>
public sealed partial class SubGameGobangManager : Component
{
    /// <summary>
    /// Index of the middle line on a grid that runs from 0 to 14. It lies at the origin of Grid.
    /// </summary>
    private const int Middle = 7;
    private const float GlowTime = 0.1f;
    private const float SparkTime = 0.05f;

    public SceneObject _WhitePieceTemplate;
    public SceneObject _BlackPieceTemplate;

    /// <summary>The place on the board where gifts appear.</summary>
    public SceneObject _GiftTrans;

    /// <summary>Marks the piece that was placed last.</summary>
    public SceneObject? _PieceEffect;
    public SceneObject? _PieceEndEffectTemplate;
    public SceneObject? _SkullMuzzleBlueTemplate;

    /// <summary>
    /// Holds each copy, even one without a SubGameGobangPieceItem, so that ResetChessboard can
    /// destroy them all.
    /// </summary>
    private readonly List<SceneObject> _PieceList = [];
    private readonly Dictionary<long, SubGameGobangPieceItem> _SubGameGobangPieceDic = [];
    /// <summary>
    /// Replaced in OnStart by the distance measured in the scene.
    /// </summary>
    private float _ChessboardCellSize = 0.2928571f;

    public SceneObject GiftTrans => _GiftTrans;

    /// <summary>The parent object of the pieces. Its origin is the middle of the board.</summary>
    private Engine.Transform Grid => _BlackPieceTemplate.Transform.Parent!;

    /// <summary>
    /// Looks the game up until one is found, then keeps that one for the life of the board.
    /// </summary>
    private SubGameGobang? _SubGameGobang => field ??= SubGameManager.Instance.GetCurrentSubGame<SubGameGobang>();

    public bool IsOccupation(int gridX, int gridY) =>
        _SubGameGobangPieceDic.Values.Any(item => item.Piece?.Position is { } place && place.X == gridX && place.Y == gridY);

    public void SetPiecePosition(Piece? piece, bool isLatestPiece)
    {
        // The same piece may be reported again. A known id changes nothing, not even the mark of
        // the last piece.
        if (piece is null || _SubGameGobangPieceDic.ContainsKey(piece.Id)) return;
        var template = piece.Color switch
        {
            Color.Cwhite => _WhitePieceTemplate,
            Color.Cblack => _BlackPieceTemplate,
            _ => null,
        };
        if (template is null) return;
        var (x, y) = (piece.Position?.X ?? 0, piece.Position?.Y ?? 0);
        var black = _BlackPieceTemplate.Transform;
        // Both colours go under the black template's parent, which is Grid, so they share the
        // coordinates that FindGridPoint uses.
        var copy = template.CopyTo(_BlackPieceTemplate.Parent);
        _PieceList.Add(copy);
        // Index 7 lies at 0, and index 0 lies 7 cells to the negative side, about -2.05 with a
        // cell of 0.2928571. GetGridIndex reverses this, so change both together.
        copy.Transform.LocalPosition = new Vector3(
            _ChessboardCellSize * (x - Middle), black.Position.Y, _ChessboardCellSize * (y - Middle));
        copy.Transform.LocalScale = black.LocalScale;
        copy.IsActive = true;
        if (copy.Get<SubGameGobangPieceItem>() is { } item)
        {
            item.SetData(piece);
            _SubGameGobangPieceDic.Add(piece.Id, item);
        }
        if (isLatestPiece) SetPieceEffectState(copy);
    }

    public void ResetChessboard()
    {
        // The mark is a child of the last piece. Move it away first, or it would be destroyed with
        // that piece.
        HideLastPieceMark();
        foreach (var piece in _PieceList) piece.Destroy();
        _PieceList.Clear();
        _SubGameGobangPieceDic.Clear();
    }

    public void SetPieceEffectState(SceneObject? latestPiece)
    {
        if (_PieceEffect is not { } mark) return;
        // Without a living piece, the mark is just hidden and keeps its parent.
        mark.IsActive = latestPiece.IsAlive();
        if (latestPiece.IsAlive()) AttachEffect(mark, latestPiece);
    }

    /// <summary>Lights up the winning row, one piece after the other.</summary>
    public void SetWinPieceEffect(IEnumerable<long>? pieceIds)
    {
        if (pieceIds is null) return;
        // The ids are copied, because the routine goes on reading them over many frames.
        StartRoutine(ShowWinningLine([.. pieceIds]));
        HideLastPieceMark();
    }

    protected override void OnStart()
    {
        InitializeViews();
        _WhitePieceTemplate.IsActive = _BlackPieceTemplate.IsActive = false;
        // The white template must stand one cell from the grid's origin along X, because its
        // position there is taken as the cell size.
        _ChessboardCellSize = _WhitePieceTemplate.Transform.LocalPosition.X;
        _PieceEffect?.IsActive = false;
        _PieceEndEffectTemplate?.IsActive = false;
        _SkullMuzzleBlueTemplate?.IsActive = false;
    }

    protected override void OnFrame() => DetectRayCast();

    private static void AttachEffect(SceneObject effect, SceneObject parent)
    {
        effect.SetParent(parent);
        effect.Transform.LocalPosition = Vector3.Zero;
    }

    private void HideLastPieceMark()
    {
        if (_PieceEffect is not { } mark) return;
        // Back under the board itself, so that the mark outlives the pieces.
        mark.SetParent(Object);
        mark.IsActive = false;
    }

    /// <summary>
    /// Runs over the row twice, first for the glow and then for the sparks, with the winning sound
    /// in between. For five pieces, the glow takes about 0.5 seconds and the sparks 0.25.
    /// </summary>
    private System.Collections.IEnumerator ShowWinningLine(List<long> pieceIds)
    {
        yield return null;
        foreach (var _ in AddEffectsToPieces(pieceIds, _PieceEndEffectTemplate))
        {
            SoundManager.Instance.PlayEffectMusic(SubGameGobang.PieceSound);
            yield return Wait.Seconds(GlowTime);
        }
        SoundManager.Instance.PlayEffectMusic("Assets/Art_MiniGame/Content/Gobang/Sound/GobangWin", volume: 0.3f);
        foreach (var _ in AddEffectsToPieces(pieceIds, _SkullMuzzleBlueTemplate)) yield return Wait.Seconds(SparkTime);
    }

    /// <summary>
    /// Creates each effect only when the caller asks for the next one, so the caller's waits set
    /// the pace. Collecting the results first would light up the whole row at once. Without a
    /// template, the sequence is empty.
    /// </summary>
    private IEnumerable<SceneObject> AddEffectsToPieces(List<long> pieceIds, SceneObject? effectTemplate)
    {
        if (effectTemplate is null) yield break;
        foreach (var id in pieceIds)
        {
            // The next round may have begun and removed the piece.
            if (!_SubGameGobangPieceDic.TryGetValue(id, out var item) || !item.IsAlive) continue;
            var effect = effectTemplate.CopyTo(item.Object);
            effect.Transform.LocalPosition = Vector3.Zero;
            effect.IsActive = true;
            yield return effect;
        }
    }
}
