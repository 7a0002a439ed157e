using System.Collections;

namespace Client;

/// <summary>The animation for a new grade. The new badge replaces the old one, and another star lights up.</summary>
public sealed class UIRankDanUpgradeAnim : Component
{
    public Animator _oldDanAnim;
    public Image _oldDanImg;
    public Animator _danAnim;
    public Image _danImg;

    /// <summary>The animators of the stars. Each has the states "off", "on" and "light".</summary>
    public Animator[] _starAnims = [];

    public void ShowDanAnim(int oldDan, int dan) =>
        StartRoutine(
            Play(
                TableManager.Instance.GetQualifying_DanRewardsByID(oldDan), TableManager.Instance.GetQualifying_DanRewardsByID(dan),
                oldDan == 0));

    private IEnumerator Play(TableQualifying_DanRewards? old, TableQualifying_DanRewards? now, bool isFirst)
    {
        var isNewGroup = isFirst || (old is not null && now is not null && old.DanType != now.DanType);
        _oldDanAnim.Object.IsActive = _danAnim.Object.IsActive = false;
        if (isNewGroup && old is not null)
        {
            _oldDanAnim.Object.IsActive = true;
            Util.LoadAndSetImageSprite(_oldDanImg, old.DanIcon);
            _oldDanAnim.Play("go");
            yield return Wait.Seconds(1);
            _oldDanAnim.Object.IsActive = false;
        }
        _danAnim.Object.IsActive = true;
        if (now is not null) Util.LoadAndSetImageSprite(_danImg, now.DanIcon);
        var stars = now?.StarNum ?? 0;
        for (var i = 0; i < _starAnims.Length; i++) _starAnims[i].Play(i + 1 < stars ? "on" : "off");
        if (isNewGroup)
        {
            _danAnim.Play("come");
            yield return Wait.Seconds(1);
        }
        if (stars > 0 && stars <= _starAnims.Length) _starAnims[stars - 1].Play("light");
    }
}
