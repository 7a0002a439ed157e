using System.Collections;
using Mellowfig.Scripts.Core;

namespace Mellowfig.Scripts.Items;

/// <summary>Removes one group of matching pieces from the board.</summary>
public sealed partial class DestroyingPipeline
{
    private const string Effects = "Assets/Art_MiniGame/Content/Eliminate/Effects/Prefabs/";
    private const float BlastTime = 1;
    private const float LineTime = 3;

    private DestroyBunch? current;

    /// <summary>Reports a removed group of pieces to the server, and shows the player's windows where the pieces were.</summary>
    internal void Report(int count, bool isAddStep, bool isSpecial, Vector3 place, List<Vector3> places)
    {
        if (Game is not { } game) return;
        if (!game.IsSpectator())
        {
            GameService.Instance.OnCSMatchThreeEliminate(
                game.OperationUid, game.DestoryTimes++, count, isAddStep, isSpecial, place);
        }
        EventDispatcher.Instance.DispatchEvent(EventType.MatchThreeDestroyPos, places, game.CurrentPlayerUiD);
    }

    private IEnumerator Sweep(DestroyBunch bunch)
    {
        current = bunch;
        var places = new List<Vector3>();
        var specials = new List<(ItemsTypes Type, Vector3 Place)>();
        LevelManager.Instance?.levelData?.targetObject?.CheckSquares(
            [.. bunch.items.Where(item => item.IsAlive()).Select(item => item.square?.GetSubSquare()).OfType<Blocks.Square>()]);
        if (bunch.delays.before is { } before) yield return before.Wait;
        foreach (var item in bunch.items)
        {
            if (item.IsAlive()) places.Add(item.Transform.Position);
            if (bunch.delays.beforeevery?.Invoke() is { } beforeEvery) yield return beforeEvery.Wait;
            if (item.IsAlive())
            {
                if (item.nextType != ItemsTypes.NONE) specials.Add((item.nextType, item.Transform.Position));
                item.DestroyItem();
            }
            if (bunch.delays.afterevery?.Invoke() is { } afterEvery) yield return afterEvery.Wait;
        }
        SoundBase.Instance?.PlayLimitSound(SoundBase.Instance.burst);
        if (specials.Count > 0) ShowPower(specials[^1].Type, specials, places);
        Report(
            bunch.items.Count, specials.Exists(special => special.Type == ItemsTypes.MULTICOLOR), specials.Count > 0,
            places.ElementAtOrDefault(places.Count / 2), places);
        if (bunch.delays.after is { } after) yield return after.Wait;
        pipeline.Remove(bunch);
        current = null;
        bunch.callback?.Invoke();
    }

    private void ShowPower(ItemsTypes type, List<(ItemsTypes Type, Vector3 Place)> specials, List<Vector3> places)
    {
        var center = specials.Find(special => special.Type == type).Place;
        switch (type)
        {
            case ItemsTypes.HORIZONTAL_STRIPED:
                SoundBase.Instance?.PlayLimitSound(SoundBase.Instance.strippedExplosion);
                LevelManager.Instance!.ShowEffectAt(
                    Effects + "LineVertical", center with { Y = LevelManager.Instance.field!.GetCenter().Y }, LineTime);
                break;
            case ItemsTypes.VERTICAL_STRIPED:
                SoundBase.Instance?.PlayLimitSound(SoundBase.Instance.strippedExplosion);
                LevelManager.Instance!.ShowEffectAt(
                    Effects + "LineHorizontal", center with { X = LevelManager.Instance.field!.GetCenter().X }, LineTime);
                break;
            case ItemsTypes.PACKAGE:
                SoundBase.Instance?.PlayLimitSound(SoundBase.Instance.explosion2);
                foreach (var place in places) LevelManager.Instance!.ShowEffectAt(Effects + "Blast2", place, BlastTime);
                Game?.ShakeCamera();
                break;
        }
    }
}
