using DefProto;
using Color = DefProto.Gobang.Types.Color;
using Piece = DefProto.Gobang.Types.Piece;

namespace Client;

/// <summary>The gobang board. It shows the pieces that the server reports, and sends the player's moves to the server.</summary>
public sealed partial class SubGameGobangManager : Component
{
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

    private readonly List<SceneObject> _PieceList = [];
    private readonly Dictionary<long, SubGameGobangPieceItem> _SubGameGobangPieceDic = [];
    private float _ChessboardCellSize = 0.2928571f;

    public SceneObject GiftTrans => _GiftTrans;

    /// <summary>The parent object of the pieces. Its origin is the middle of the board.</summary>
    private Engine.Transform Grid => _BlackPieceTemplate.Transform.Parent!;

    private SubGameGobang? _SubGameGobang => field ??= SubGameManager.Instance.GetCurrentSubGame<SubGameGobang>();

    public bool IsOccupation(int gridX, int gridY) =>
        _SubGameGobangPieceDic.Values.Any(item => item.Piece?.Position is { } place && place.X == gridX && place.Y == gridY);

    public void SetPiecePosition(Piece? piece, bool isLast)
    {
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
        var made = template.CopyTo(_BlackPieceTemplate.Parent);
        _PieceList.Add(made);
        made.Transform.LocalPosition = new Vector3(
            _ChessboardCellSize * (x - Middle), black.Position.Y, _ChessboardCellSize * (y - Middle));
        made.Transform.LocalScale = black.LocalScale;
        made.IsActive = true;
        if (made.Get<SubGameGobangPieceItem>() is { } item)
        {
            item.SetData(piece);
            _SubGameGobangPieceDic.Add(piece.Id, item);
        }
        if (isLast) SetPieceEffectState(made);
    }

    public void ResetChessboard()
    {
        TakeMarkBack();
        foreach (var piece in _PieceList) piece.Destroy();
        _PieceList.Clear();
        _SubGameGobangPieceDic.Clear();
    }

    public void SetPieceEffectState(SceneObject? target)
    {
        if (_PieceEffect is not { } mark) return;
        mark.IsActive = target.IsAlive();
        if (target.IsAlive()) Put(mark, target);
    }

    /// <summary>Lights up the winning row, one piece after the other.</summary>
    public void SetWinPieceEffect(IEnumerable<long>? ids)
    {
        if (ids is null) return;
        StartRoutine(ShowWinningLine([.. ids]));
        TakeMarkBack();
    }

    protected override void OnStart()
    {
        StartViews();
        _WhitePieceTemplate.IsActive = _BlackPieceTemplate.IsActive = false;
        _ChessboardCellSize = _WhitePieceTemplate.Transform.LocalPosition.X;
        _PieceEffect?.IsActive = false;
        _PieceEndEffectTemplate?.IsActive = false;
        _SkullMuzzleBlueTemplate?.IsActive = false;
    }

    protected override void OnFrame() => DetectRayCast();

    private static void Put(SceneObject thing, SceneObject parent)
    {
        thing.SetParent(parent);
        thing.Transform.LocalPosition = Vector3.Zero;
    }

    private void TakeMarkBack()
    {
        if (_PieceEffect is not { } mark) return;
        mark.SetParent(Object);
        mark.IsActive = false;
    }

    private System.Collections.IEnumerator ShowWinningLine(List<long> ids)
    {
        yield return null;
        foreach (var _ in Decorate(ids, _PieceEndEffectTemplate))
        {
            SoundManager.Instance.PlayEffectMusic(SubGameGobang.PieceSound);
            yield return Wait.Seconds(GlowTime);
        }
        SoundManager.Instance.PlayEffectMusic("Assets/Art_MiniGame/Content/Gobang/Sound/GobangWin", volume: 0.3f);
        foreach (var _ in Decorate(ids, _SkullMuzzleBlueTemplate)) yield return Wait.Seconds(SparkTime);
    }

    private IEnumerable<SceneObject> Decorate(List<long> ids, SceneObject? template)
    {
        if (template is null) yield break;
        foreach (var id in ids)
        {
            // The next round may have begun and removed the piece.
            if (!_SubGameGobangPieceDic.TryGetValue(id, out var item) || !item.IsAlive) continue;
            var effect = template.CopyTo(item.Object);
            effect.Transform.LocalPosition = Vector3.Zero;
            effect.IsActive = true;
            yield return effect;
        }
    }
}
