using DefProto;
using Mellowfig.Scripts.Core;

namespace Client;

/// <summary>Shows the damage that removed pieces do to a team, and the moves of other players.</summary>
public sealed partial class UISubGameEliminate
{
    private const int MostComboSounds = 8;

    public SubGameEliminateBloodTipNum _leftBloodTip;
    public SubGameEliminateBloodTipNum _rightBloodTip;
    public UISubGameEliminateCombo _combo;
    public UISubGameEliminateHarmEffect _harmEffectTemplate;
    public UISubGameEliminateHand _Hand;

    /// <summary>The layer in front of the board on which effects are shown.</summary>
    public UIRect canvasRect;

    /// <summary>Converts a position in the 3D world to a position on the layer in front of the board.</summary>
    public Vector2 WordlToRectPos(Vector3 worldPosition)
    {
        if (World.Visuals.MainCamera is not { } camera) return default;
        var seen = camera.ToScreen(worldPosition);
        return canvasRect.FromSurface(new Vector2(seen.X, seen.Y));
    }

    public bool IsLeftSide(long playerUid) => _LeftPlayerItemList.Exists(item => item.PlayerData?.Uid == playerUid);

    public bool IsRightSide(long playerUid) => _RightPlayerItemList.Exists(item => item.PlayerData?.Uid == playerUid);

    public Vector3 GetLeftPlayerEffectPos() => GetMiddlePosition(_LeftPlayerItemList);

    public Vector3 GetRightPlayerEffectPos() => GetMiddlePosition(_RightPlayerItemList);

    /// <summary>Returns the position of the team that is damaged by a player's moves.</summary>
    public Vector3 GetPlayerEffectPos(long moverUid) =>
        IsLeftSide(moverUid) ? GetRightPlayerEffectPos() : IsRightSide(moverUid) ? GetLeftPlayerEffectPos() : default;

    private static Vector3 GetMiddlePosition(List<UISubGameEliminatePlayerItem> playerItems)
    {
        var positions = playerItems.Where(item => item.Object.IsActive).Select(item => item.Transform.Position).ToList();
        return positions.Count == 0 ? default : positions.Aggregate((middle, position) => (middle + position) / 2);
    }

    private void OnSCMatchThreeEliminatePush(SCMatchThreeEliminatePush push)
    {
        if (push.Combo >= 2)
        {
            ShowCombo(push);
            SubGameEliminate.PlaySound($"combo_02_0{Math.Min(push.Combo - 1, MostComboSounds).ToString()}");
        }
        if (push.TargetTeam is not { } team || IsLeftTeam(team) is not { } isLeft) return;
        ShowTeamHealth(team);
        (isLeft ? _leftBloodTip : _rightBloodTip).SetData(push.Damage);
    }

    private void ShowCombo(SCMatchThreeEliminatePush push)
    {
        var label = _combo.Object.CopyTo(_combo.Object.Parent).Get<UISubGameEliminateCombo>()!;
        var position = push.Position ?? new DefProto.Vector3();
        label.Get<UIRect>()!.Offset = WordlToRectPos(position);
        label.Object.IsActive = true;
        label.SetData(push.Combo);
    }

    private void MatchThreeDestroyPos(List<Vector3> removedPiecePositions, long moverUid)
    {
        var target = GetPlayerEffectPos(moverUid);
        foreach (var point in removedPiecePositions)
        {
            var shard = _harmEffectTemplate.Object.CopyTo(_harmEffectTemplate.Object.Parent).Get<UISubGameEliminateHarmEffect>()!;
            shard.SetData(WordlToRectPos(point), target, null);
        }
    }

    private void MatchThreeHandTip(MovePos otherPlayersMove) =>
        _Hand.SetData(
            WordlToRectPos(GetSquarePosition(otherPlayersMove.StartPos)), WordlToRectPos(GetSquarePosition(otherPlayersMove.EndPos)));

    /// <summary>Returns the world position of a square.</summary>
    /// <param name="cell">The square's column and row.</param>
    private static Vector3 GetSquarePosition(Vector3 cell) =>
        LevelManager.Instance?.field?.squaresArray
            ?.FirstOrDefault(square => square.IsAlive() && square.col == (int)cell.X && square.row == (int)cell.Y)?.Transform.Position
            ?? default;

    /// <summary>A move from one square to another. Each position is a column and a row.</summary>
    public sealed record MovePos(Vector3 StartPos, Vector3 EndPos);
}
