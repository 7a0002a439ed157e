/*
 * Plays the change of grade as a coroutine: the old badge leaves, the new one arrives, and the
 * newest star lights up last. The badge moves only for a first grade or a new group of grades;
 * within a group, only the stars change.
 */
using System.Collections;

namespace Client;

/// <summary>Animates the badge and the stars when a pair reaches a new grade in ranked mode.</summary>
public sealed class UIRankDanUpgradeAnim : Component
{
    public Animator _oldDanAnim;
    public Image _oldDanImg;
    public Animator _danAnim;
    public Image _danImg;

    /// <summary>The animators of the stars. Each has the states "off", "on" and "light".</summary>
    public Animator[] _starAnims = [];

    public void ShowDanAnim(int oldGradeId, int newGradeId) =>
        StartRoutine(
            Play(
                TableManager.Instance.GetQualifying_DanRewardsByID(oldGradeId),
                TableManager.Instance.GetQualifying_DanRewardsByID(newGradeId),
                oldGradeId == 0));

    private IEnumerator Play(TableQualifying_DanRewards? oldGrade, TableQualifying_DanRewards? newGrade, bool isFirst)
    {
        // Grades with the same DanType share a group. An old grade ID of 0 means that the pair had
        // no grade, which counts as a new group.
        var isNewGroup = isFirst || (oldGrade is not null && newGrade is not null && oldGrade.DanType != newGrade.DanType);
        _oldDanAnim.Object.IsActive = _danAnim.Object.IsActive = false;
        if (isNewGroup && oldGrade is not null)
        {
            _oldDanAnim.Object.IsActive = true;
            Util.LoadAndSetImageSprite(_oldDanImg, oldGrade.DanIcon);
            _oldDanAnim.Play("go");
            yield return Wait.Seconds(1);
            _oldDanAnim.Object.IsActive = false;
        }
        _danAnim.Object.IsActive = true;
        if (newGrade is not null) Util.LoadAndSetImageSprite(_danImg, newGrade.DanIcon);
        var stars = newGrade?.StarNum ?? 0;
        // The newest star stays off until the end. With 3 stars, indexes 0 and 1 are on, and index
        // 2 lights up below.
        for (var i = 0; i < _starAnims.Length; i++) _starAnims[i].Play(i + 1 < stars ? "on" : "off");
        if (isNewGroup)
        {
            _danAnim.Play("come");
            yield return Wait.Seconds(1);
        }
        // The range check skips grades with no stars, or with more stars than there are animators.
        if (stars > 0 && stars <= _starAnims.Length) _starAnims[stars - 1].Play("light");
    }
}
