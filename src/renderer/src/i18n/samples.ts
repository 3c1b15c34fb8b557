/** Stories to try the studio with, which come along with their pages: the start has no use for them. */
export default {
  story_title: 'The last ferry',
  story: `# The pier
The last ferry was due at nine. [pause 0.5s] At half past ten the pier was still empty.
[Nora] Are you sure that it runs on Sundays?
[Emil] It has run on every Sunday since I was a boy. [pause 0.3s] Well. Almost every Sunday.
# The light
[Narrator] Far out, something blinked. [pause 0.6s] Once, and then not again.
[Nora] There! Did you see that?
[Emil] [sigh] That is the lighthouse, Nora. It doesn’t carry passengers.
[Nora] [laughter] Then we had better learn to swim.
[Emil] Or we wait for the morning. [pause 0.4s] I brought coffee.
[Narrator] And so they sat down on their suitcases, and watched the light until it was no longer needed.`,
  /** Shows what the markup can do, in two short chapters. */
  book: `# The Clock on Tanner Street

[voice:Narrator] The clock above the bakery had been four minutes late for as long as anyone could remember. [pause 0.6s] Nobody minded. On Tanner Street, the bread was ready when the clock said so.

[voice:Ines] Then who has been up there? [pause 0.4s] Look at it, Otto. It is right.

[voice:Otto] [laughter] Right? That clock has not been right since my grandmother sold rolls from this window. [pause 0.5s] Somebody will be late because of this.

[voice:Narrator] They climbed the stairs behind the ovens. [slow]One step, and then another, past thirty years of flour dust.[/slow] [pause 0.8s] The little door stood open.

[voice:Ines] There is a note. [pause 0.3s] It only says [spell]OK[/spell], and a time.

# Four Minutes

[voice:Narrator] At six the next morning, the whole street was early. [pause 0.7s] The tram had not come. The school was locked. The baker stood before [emphasis]cold[/emphasis] ovens and counted on his fingers.

[voice:Otto] [fast]Four minutes, Ines, four minutes, and nothing fits together any more![/fast] [pause 0.4s] Give me the ladder.

[voice:Ines] [sigh] You want to break the only clock that works. [pause 0.5s] All right. I will hold the lamp.

[voice:Narrator] When the hands stood where they belonged, the first loaf came out of the oven. [pause 0.6s] Below them, right on time, the tram rang its bell. [pause 0.8s] It was late, of course.`,
} as const;
